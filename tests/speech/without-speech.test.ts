/*
 * Mixes a voice-like sound with a quieter steady tone and checks that taking out the speech
 * removes the first and keeps the second.
 */
import { expect, test } from 'vitest';
import { withoutSpeech } from '#speech/hearing/without-speech.ts';

const RATE = 16000;
const LENGTH = 8 * RATE;

const sounding = (from: number, to: number, level: number, hertz: (second: number) => number) => {
  let phase = 0;
  return Float32Array.from({ length: LENGTH }, (_, i) => {
    const second = i / RATE;
    // The phase is summed up step by step, because a changing pitch multiplied by the time would
    // give wrong frequencies.
    phase += (2 * Math.PI * hertz(second)) / RATE;
    return second < from || second >= to
      ? 0
      : level * [1, 2, 3, 4].reduce((sum, n) => sum + Math.sin(n * phase) / n, 0);
  });
};

/** How much of a sound is left in another one, from 3 to 5 s. */
function left(of: Float32Array, within: Float32Array): number {
  let shared = 0;
  let own = 0;
  for (let i = 3 * RATE; i < 5 * RATE; i++) {
    shared += of[i]! * within[i]!;
    own += of[i]! ** 2;
  }
  // Gives 1 for a sound that is kept whole and 0 for one that is gone.
  return Math.abs(shared / own);
}

test('music that sounds only while somebody speaks goes on without them, though the pauses are silent', () => {
  const voice = sounding(2, 6, 0.2, (second) => 140 + 30 * Math.sin(9 * second));
  const cue = sounding(2.5, 5.5, 0.05, () => 392);
  // Only the silent stretches outside 2 to 6 s count as pauses, so they offer no example of the
  // music.
  const heard = withoutSpeech(
    voice.map((value, i) => value + cue[i]!),
    RATE,
    (start, end) => end < 2 || start > 6,
  );
  expect(left(cue, heard)).toBeGreaterThan(0.6);
  expect(left(voice, heard)).toBeLessThan(0.1);
});
