/** The voice that a dub makes of a speaker in its source. Page and speech service name it alike. */
export function autoProfileId(speakerId: string | null | undefined): string {
  const slug = (speakerId ?? '')
    .toLowerCase()
    .replace(/[ -]/g, '\0')
    .replace(/[^\p{L}\p{N}\0]/gu, '')
    .replaceAll('\0', '_');
  return `auto:${slug || 'speaker'}`;
}
