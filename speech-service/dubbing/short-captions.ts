import { BLANKLESS } from '#shared/utils/listed-words.ts';
import { type Caption, ROW } from './write-subtitles.ts';

/** More than two rows hide the picture, and nobody reads them in time. */
const MOST = 2 * ROW;

const WIDE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;
/** How much wider than others they are. Without blanks a film shows them all in one row, in which 36 have room. */
const MORE_WIDTH = 1.3;
const widthOf = (text: string) => text.length + MORE_WIDTH * (text.match(WIDE)?.length ?? 0);

/** By so much of the text a sentence may end beside its middle, before a phrase or a word is the better end. */
const ENDINGS = [
  { end: /[.!?…。！？؟।]["'”’»)」』]*\s*$/u, costs: 0 },
  { end: /[,;:–—،؛、，；：]["'”’»)」』]*\s*$/u, costs: 0.2 },
  { end: /$/u, costs: 0.35 },
];
const LONGEST_ENDING = 4;

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' });

/** Where words begin, but for the first one. */
function placesIn(text: string): number[] {
  const places = BLANKLESS.test(text)
    ? [...segmenter.segment(text)].filter(
        ({ segment, index }) => /^[\p{L}\p{N}\p{Ps}]/u.test(segment) && !/\p{Ps}/u.test(text.charAt(index - 1)),
      )
    : [...text.matchAll(/(?<=\s)\S/g)];
  return places.map(({ index }) => index).filter((index) => index > 0);
}

/** What fits in a row stays while the other language goes on. */
function halve(text: string): [string, string] {
  const width = widthOf(text);
  if (width <= ROW) return [text, text];
  let [best, least, from, before] = [0, Infinity, 0, 0];
  for (const place of placesIn(text)) {
    before += widthOf(text.slice(from, place));
    from = place;
    const ending = text.slice(Math.max(0, place - LONGEST_ENDING), place);
    const cost = Math.abs(before / width - 0.5) + ENDINGS.find(({ end }) => end.test(ending))!.costs;
    if (cost < least) [best, least] = [place, cost];
  }
  return best ? [text.slice(0, best).trim(), text.slice(best)] : [text, text];
}

type Words = readonly [text: string, original: string];

function cut(words: Words): Words[] {
  const [text, original] = words;
  if (words.every((some) => widthOf(some) <= MOST)) return [words];
  const [texts, originals] = [halve(text), halve(original)];
  // A single word that is longer than all rows.
  if (texts[0] === text && originals[0] === original) return [words];
  return [...cut([texts[0], originals[0]]), ...cut([texts[1], originals[1]])];
}

const inOneRow = (text = '') => text.replace(/\s+/g, ' ').trim();

/** Long ones as several that follow each other, each for its share of the time. Imported ones stay as they were made. */
export const shortCaptions = (captions: readonly Caption[]): Caption[] =>
  captions.flatMap((caption) => {
    const { start, end, text, original, cue } = caption;
    const parts = text.trim() && (original || !cue) ? cut([inOneRow(text), inOneRow(original)]) : [];
    if (parts.length < 2) return [caption];
    const letters = parts.reduce((sum, [some]) => sum + some.length, 0);
    let done = 0;
    const now = () => start + ((end - start) * done) / letters;
    return parts.map(([some, other]) => {
      const from = now();
      done += some.length;
      return { start: from, end: now(), text: some, original: other || undefined };
    });
  });
