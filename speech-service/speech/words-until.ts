/** The words that so large a share of a sound holds. One is there once it has been said to its end. */
export function wordsUntil(text: string, share: number): string {
  if (share >= 1) return text;
  const said = text.slice(0, Math.floor(text.length * share));
  return /\s/.test(text) ? said.slice(0, Math.max(0, said.search(/\s\S*$/))) : said;
}
