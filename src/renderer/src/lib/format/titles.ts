/** A take's text without the control tags at its start. */
export const displayTitle = (text: string): string => text.replace(/^\s*(?:\[[^\]]{1,30}\]\s*)+/, '').trim() || text;

/** One line of at most `max` characters, cut between words where that leaves enough. */
export function clipTitle(text: string, max = 56): string {
  const line = text.replace(/\s+/g, ' ').trim();
  if (line.length <= max) return line;
  const head = line.slice(0, max);
  const gap = head.lastIndexOf(' ');
  return `${head.slice(0, gap > max / 2 ? gap : max).replace(/[\s.,;:—–\-\p{Cs}]+$/u, '')}…`;
}
