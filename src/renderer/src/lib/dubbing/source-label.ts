/** A short name for the source: of a link its host. */
export function compactSourceLabel(source: string): string {
  return URL.parse(source)?.hostname.replace(/^www\./, '') || source;
}
