export interface LexiconRow {
  word: string;
  pronunciation: string;
}

/** Whether two rows are about the same word, however it is written. */
export function duplicateWords(rows: readonly LexiconRow[]): boolean {
  const words = rows.map(({ word }) => word.trim().toLowerCase()).filter(Boolean);
  return new Set(words).size < words.length;
}

/** Pronunciations by word, without the rows that aren't filled in. */
export function lexiconMap(rows: readonly LexiconRow[]): Record<string, string> {
  if (duplicateWords(rows)) throw new Error('Duplicate pronunciation words');
  return Object.fromEntries(
    rows.map(({ word, pronunciation }) => [word.trim(), pronunciation.trim()]).filter(([word, sound]) => word && sound),
  ) as Record<string, string>;
}
