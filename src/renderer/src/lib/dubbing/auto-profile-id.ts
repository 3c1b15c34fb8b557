/** The voice that a dub makes of a speaker in its source. The backend names it by the same rule. */
export function autoProfileId(speakerId: string | null | undefined): string {
  const slug = (speakerId ?? '')
    .toLowerCase()
    .replace(/[ -]/g, '\0')
    .replace(/[^\p{L}\p{N}\0]/gu, '')
    .replaceAll('\0', '_');
  return `auto:${slug || 'speaker'}`;
}
