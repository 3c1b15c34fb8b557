import type { Heard, Said } from './ports.ts';

/**
 * PocketSphinx makes English of whatever it hears, and is sure of single words by chance. Over all that somebody says it is
 * surer of English that it heard well than of anything else.
 */
const LEAST_SURE = 0.5;
/** A sentence of another language among others stays below. */
const LEAST_SURE_OF_LINE = 0.35;
/** A breath may sound like a word. */
const BREATH_S = 0.6;
/** Until so many seconds have been heard, most of what was heard means nothing. */
const DOUBT = { seconds: 1, sure: 0.3 };
/** Somebody who has just spoken clear English goes on doing so: otherwise "yes, please" would never be believed. */
const TRUST = { seconds: 1, sure: 0.55 };
/** Only music has longer ones. */
const LONGEST_WORD_S = 1;

const secondsOf = ({ start, end }: Said) => end - start;
const totalOf = (words: readonly Said[], of: (word: Said) => number) => words.reduce((sum, word) => sum + of(word), 0);

/** Long words are harder to hear by chance, and count for more. */
const sureSeconds = (words: readonly Said[]) =>
  totalOf(words, (word) => (secondsOf(word) > LONGEST_WORD_S ? 0 : (word.sure ?? 0) * secondsOf(word)));

/** The lines that were understood, which are none of most languages, of music and of noise. */
export function believeLines(lines: readonly (Said & { words: Said[] })[], isKnown = false): Heard['lines'] {
  const before = isKnown ? TRUST : DOUBT;
  const words = lines.flatMap((line) => line.words);
  const sure = (sureSeconds(words) + before.seconds * before.sure) / (totalOf(words, secondsOf) + before.seconds);
  if (sure < LEAST_SURE) return [];
  return lines
    .map((line) => ({ ...line, sure: sureSeconds(line.words) / totalOf(line.words, secondsOf) }))
    .filter((line) => line.sure >= (totalOf(line.words, secondsOf) < BREATH_S ? LEAST_SURE : LEAST_SURE_OF_LINE));
}
