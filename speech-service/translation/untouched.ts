import { commonCode } from '../speech/languages.ts';

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' });

/** Numbers and signs are the same everywhere. */
const wordsIn = (line: string): string[] =>
  Array.from(segmenter.segment(line), ({ segment }) => segment.replaceAll(/[^\p{L}\p{M}]/gu, '')).filter(Boolean);

/** Without regard to capitals and signs. */
const inShort = (line: string) => wordsIn(line).join(' ').toLowerCase();

/** Whole sentences may be the same in two of these. */
const NEIGHBOURS = [
  'af nl',
  'be ru uk',
  'bg mk',
  'bs hr sr',
  'ca es gl pt',
  'cs sk',
  'da nb nn no sv',
  'id ms',
  'yue zh',
];

const baseOf = (code: string) => code.split('-')[0]!;

const IN_NAMES = new Set('al bin da de del della der di dos du el ibn la le van von y'.split(' '));

/** "Ludwig van Beethoven". Whoever writes everything in capitals names nobody by it. */
const areNames = (words: readonly string[]) =>
  words.every((word) => /^\p{Lu}/u.test(word) || IN_NAMES.has(word)) && words.some((word) => /\p{Ll}/u.test(word));

/** Whether a line can't be the same in another language: names, "OK" and "no, no, no" can. */
const hasSentence = (line: string) => {
  const words = wordsIn(line);
  return new Set(words.map((word) => word.toLowerCase())).size > 2 && !areNames(words);
};

/**
 * Tells which lines a translator has handed back as they were. Where it did so with all of them, the short ones count, too:
 * nobody has translated "Good morning", either.
 */
export function findUntouched(
  lines: readonly string[],
  translations: readonly (string | undefined)[],
  { source, target }: { source: string; target: string },
): ReadonlySet<number> {
  const [from, to] = [baseOf(source), baseOf(target)];
  if (from === to) return new Set();
  const said = lines.flatMap((line, at) => {
    const [before, after] = [inShort(line), translations[at]];
    return before && after !== undefined ? { at, line, isSame: before === inShort(after) } : [];
  });
  // Of some languages, such as Galician, nothing here tells whether a line is in them.
  const known = commonCode(source);
  const isDue = ({ line, isSame }: (typeof said)[number]) =>
    isSame && hasSentence(line) && (!known || commonCode('Auto', line, source) === known);
  const same = said.filter(({ isSame }) => isSame);
  const due = same.filter(isDue);
  if (due.length > 0 && same.length === said.length) return new Set(same.map(({ at }) => at));
  const areNeighbours = NEIGHBOURS.some((codes) => [from, to].every((code) => codes.split(' ').includes(code)));
  return new Set(areNeighbours ? [] : due.map(({ at }) => at));
}
