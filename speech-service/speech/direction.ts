/*
 * Turns a free description of how a line should sound into voice attributes, moods and
 * percentages. The text is read once for moods and once for attributes; both feed the tokens, but
 * speed and volume come from the moods alone.
 */
import { say, sayPhrase } from '../texts.ts';
import { moodsIn } from './delivery.ts';
import { readDescription } from './description.ts';

/**
 * A factor of 1.25 gives "+25 %" and 0.9 gives "−10 %"; 1.004 rounds to 0 and counts as no change.
 */
const percent = (factor: number) => {
  const change = Math.round((factor - 1) * 100);
  return change === 0 ? say('no change') : `${change > 0 ? '+' : '−'}${Math.abs(change)} %`;
};

/** What a description of how a line should sound comes to: the same that a voice makes of it. */
export async function readDirection(text: string) {
  const moods = await moodsIn(text);
  const { attrs, unmatched } = await readDescription(text);
  // Keeps the order of `unmatched`, since `without_effect` pairs the two by index: a word is
  // listed there only if it names no mood either.
  const moodsOfUnmatched = await Promise.all(unmatched.map((word) => moodsIn(word)));
  const details = Object.entries(attrs).filter(([, value]) => value !== 'Auto');
  const tokens = [...details.map(([, value]) => value), ...moods.map(({ name }) => name)];
  // Factors multiply, starting at 1, so without moods the result is no change.
  const product = (of: 'speed' | 'volume') => moods.reduce((all, mood) => all * mood[of], 1);
  return {
    method: say('words'),
    instruct_prompt: tokens.join(', ') || null,
    translate_hint: moods.map(({ words }) => sayPhrase(words)).join('; ') || null,
    rate_bias: percent(product('speed')),
    tokens,
    taxonomy: {
      voice: Object.fromEntries(details),
      moods: moods.map(({ name }) => name),
      loudness: percent(product('volume')),
      without_effect: unmatched.filter((_, at) => moodsOfUnmatched[at]!.length === 0),
    },
    ...(tokens.length === 0 && {
      error: say(
        'No word here tells how a voice should sound. Try words such as whisper, cheerful, angry, calm or slow.',
      ),
    }),
  };
}
