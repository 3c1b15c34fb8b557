/** Words for 1 to 19, for the tens from 20 on, and for the hundreds. */
export function ordinalWords(small: string, tens: string, hundreds = ''): ReadonlyMap<number, string> {
  const each = (words: string, numberOf: (at: number) => number) =>
    words.split(' ').flatMap((word, at) => (word ? [[numberOf(at), word] as const] : []));
  return new Map([
    ...each(small, (at) => at + 1),
    ...each(tens, (at) => (at + 2) * 10),
    ...each(hundreds, (at) => (at + 1) * 100),
  ]);
}

/** Cuts a number where only its last part is an ordinal, as most languages have it; the rest can stay in figures. */
export function cutOrdinal(
  number: number,
  words: ReadonlyMap<number, string>,
): { rest: number; word: string } | undefined {
  const last = [number, number % 1000, number % 100, number % 10].find((part) => words.has(part));
  return last === undefined ? undefined : { rest: number - last, word: words.get(last)! };
}

/** Which ending a number gets by a word beside it; the first one that fits counts. */
export type Endings = readonly (readonly [word: RegExp, ending: string])[];

export const endingBy = (endings: Endings, word: string): string => endings.find(([end]) => end.test(word))?.[1] ?? '';
