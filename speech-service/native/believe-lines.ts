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

/**
 * A cough or a slip of the tongue may sound like one of these, and nobody wants to be quoted with what they never said.
 * The listener is surer than this of most that were really said, but 0.6 sure at most where it takes another sound for one.
 */
const SURE_OF_SWEARING = 0.9;
const SWEARING =
  /^(?:(?:mother)?fuck|(?:bull|horse)?shit|assholes?$|arseholes?$|bastard|bitch|cocksuck|cunt|dickhead|fag(?:got)?s?$|nigger|piss(?:ed|ing)?$|sluts?$|twats?$|wank(?:er|ing)?s?$|whores?$)/;

type Line = Said & { words: Said[] };

const secondsOf = ({ start, end }: Said) => end - start;
const totalOf = (words: readonly Said[], of: (word: Said) => number) => words.reduce((sum, word) => sum + of(word), 0);

/** Long words are harder to hear by chance, and count for more. */
const sureSeconds = (words: readonly Said[]) =>
  totalOf(words, (word) => (secondsOf(word) > LONGEST_WORD_S ? 0 : (word.sure ?? 0) * secondsOf(word)));

const surenessOf = (words: readonly Said[], before = DOUBT) =>
  (sureSeconds(words) + before.seconds * before.sure) / (totalOf(words, secondsOf) + before.seconds);

/** Whether a word may be quoted. Of words that are still growing nobody knows yet how sure they are. */
export const isSaid = (text: string, sure = 0): boolean => sure >= SURE_OF_SWEARING || !SWEARING.test(text);

/** The lines that were understood, which are none of most languages, of music and of noise. */
export function believeLines(lines: readonly Line[], isKnown = false): Heard['lines'] {
  const words = lines.flatMap((line) => line.words);
  return surenessOf(words, isKnown ? TRUST : DOUBT) < LEAST_SURE ? [] : clearLines(lines);
}

const clearLines = (lines: readonly Line[]) =>
  lines
    .map((line) => ({ ...line, sure: sureSeconds(line.words) / totalOf(line.words, secondsOf) }))
    .filter((line) => line.sure >= (totalOf(line.words, secondsOf) < BREATH_S ? LEAST_SURE : LEAST_SURE_OF_LINE));

/**
 * Clear English in a hall or a square sounds hardly surer than some nonsense does. Three signs together tell them apart: such
 * words usually follow each other (a speech 280 to 315, nonsense made of verses 378 and more), both hearings are fairly sure,
 * and without the echo the same words are heard again. As the mean of both hearings and of what they share, a speech has 0.49
 * to 0.59, and other languages have 0.42 at most.
 */
const BLURRED = { sure: 0.35, surprise: 345, together: 0.45 };

/** `surprise`: how little the language expects each word, as PocketSphinx counts it. */
export const mayBeBlurred = (words: readonly Said[], surprise: number): boolean =>
  surenessOf(words) >= BLURRED.sure && surprise <= BLURRED.surprise;

/** The lines of what was hardly understood, if it was heard `again` in the same sound without its echo. */
export function believeBlurred(lines: readonly Line[], again: readonly Said[]): Heard['lines'] {
  const isShared = (word: Said) =>
    again.some((other) => other.text === word.text && overlap(other, word) > secondsOf(word) / 2);
  const words = lines.flatMap((line) => line.words);
  const agreement = totalOf(words.filter(isShared), secondsOf) / (totalOf(words, secondsOf) + DOUBT.seconds);
  if ((surenessOf(words) + surenessOf(again) + agreement) / 3 < BLURRED.together) return [];
  const sureOf = (word: Said) => (isShared(word) ? 1 : word.sure);
  return clearLines(
    lines.map((line) => ({ ...line, words: line.words.map((word) => ({ ...word, sure: sureOf(word) })) })),
  );
}

const overlap = (one: Said, other: Said) => Math.min(one.end, other.end) - Math.max(one.start, other.start);
