const LIMIT = 1200;

/** The beginning of long notes, cut between two lines where that leaves at least half of it. */
export function capNotes(notes: string, limit = LIMIT): string {
  if (notes.length <= limit) return notes;
  const lineEnd = notes.lastIndexOf('\n', limit);
  return `${notes.slice(0, lineEnd > limit / 2 ? lineEnd : limit).trimEnd()}\n\n…`;
}
