/*
 * Checks that stretches of speech get speaker numbers by voice, using recordings that must be
 * present under RECORDINGS. Sentences are joined into one sound in memory, and their start and end
 * in seconds are handed over with it, so the answer holds one number per sentence in the same
 * order.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { tellSpeakersApart } from '#speech/hearing/speakers.ts';
import { formatOf, readSamples } from '#speech/sound/wav.ts';
import { expect, test } from 'vitest';

const RECORDINGS = '/usr/share/pocketsphinx/test/data';
const RATE = 16_000;
const HEADER = 44;

/** Sentences one after the other. */
function talkOf(sentences: readonly Float32Array[]) {
  const samples = new Float32Array(sentences.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  const stretches = sentences.map((sentence) => {
    samples.set(sentence, at);
    const start = at / RATE;
    at += sentence.length;
    return { start, end: at / RATE };
  });
  // Without arguments the whole sound is returned, as slice stops at the end of the samples even
  // for Infinity.
  const read = (from = 0, to = Infinity) => samples.slice(Math.round(from * RATE), Math.round(to * RATE));
  return { sound: { sampleRate: RATE, read }, stretches };
}

test('one who reads aloud stays one person, and whoever answers is another', () => {
  const read = (path: string, skip = 0) =>
    readSamples(readFileSync(join(RECORDINGS, path)).subarray(skip), formatOf(16, RATE));
  const reader = readdirSync(join(RECORDINGS, 'librivox'))
    .filter((name) => name.endsWith('.wav'))
    .map((name) => read(join('librivox', name), HEADER));
  const other = ['something.raw', 'numbers.raw', 'goforward.raw'].map((name) => read(name));
  const tell = (sentences: Float32Array[], most?: number) => {
    const { sound, stretches } = talkOf(sentences);
    return tellSpeakersApart(sound, stretches, most);
  };
  expect(tell(reader)).toEqual([0, 0, 0, 0, 0]);
  // One foreign sentence follows each of the reader's first three, which makes eight: 0 1, 0 1, 0
  // 1, 0, 0.
  const talk = reader.flatMap((sentence, i) => [sentence, ...other.slice(i, i + 1)]);
  expect(tell(talk)).toEqual([0, 1, 0, 1, 0, 1, 0, 0]);
  expect(tell(talk, 1)).toEqual(Array(8).fill(0));
});
