/*
 * Exports stories with a fake speech source and then measures the resulting audio. Each take is a
 * constant level that grows with the number of calls, so the level found at a given second tells
 * which take plays there, and the recorded arguments tell with which voice it was asked for.
 */
import { expect, test } from 'vitest';
import { writeWav } from '#page/lib/audio/write-wav.ts';
import { exportStems, exportStoryAudio } from '#page/lib/longform/story-export.ts';

const RATE = 24_000;
const line = (text: string, character = '') => ({ id: text, text, character, profileId: null });

/** A steady tone of half a second for each take; its loudness tells which. */
function speaker() {
  const said: unknown[][] = [];
  const fetchChunk = (...take: unknown[]) => {
    // The take is recorded before its level is computed, so the first one gets 0.1 and not
    // silence.
    said.push(take);
    return Promise.resolve(writeWav(new Float32Array(RATE / 2).fill(said.length / 10), RATE));
  };
  return { said, fetchChunk };
}

async function loudnessAt(recording: Blob, seconds: number): Promise<number> {
  // Decoding converts to the rate of the context, so with RATE here, seconds times RATE is the
  // index of the sample.
  const sound = await new OfflineAudioContext(1, 1, RATE).decodeAudioData(await recording.arrayBuffer());
  return sound.getChannelData(0)[Math.round(seconds * RATE)]!;
}

test('takes and pauses follow each other directly, and chapters tell where they begin', async () => {
  const { said, fetchChunk } = speaker();
  const steps: number[][] = [];
  const lines = [
    line('# One'),
    line('Hi [pause 1s] there'),
    line('# Two'),
    line('[voice:Bo][emotion:sad]So[voice:default].'),
  ];
  const resolve = () => ({ profileId: 'anna', speed: 1.1 });
  // Headings take no time: "Hi" fills 0 to 0.5 s, the pause lasts until 1.5, "there" until 2, "So"
  // until 2.5 and "." until 3. Hence chapter Two begins at 2.
  const story = await exportStoryAudio(lines, resolve, fetchChunk, (...step) => steps.push(step));
  expect(said).toEqual([
    ['Hi', 'anna', 1.1],
    ['there', 'anna', 1.1],
    ['So', 'Bo', 1.1, 'sad'],
    ['.', 'anna', 1.1],
  ]);
  expect(steps.at(-1)).toEqual([4, 4]);
  expect(story.durationSec).toBeCloseTo(3, 2);
  expect(story.chapters.map(({ title, time }) => [title, Math.round(time)])).toEqual([
    ['One', 0],
    ['Two', 2],
  ]);
  for (const [seconds, loudness] of [
    [0.25, 0.1],
    [1, 0],
    [1.75, 0.2],
    [2.25, 0.3],
  ] as const)
    expect(await loudnessAt(story.blob, seconds)).toBeCloseTo(loudness, 1);
});

test('each character has a recording of what they say', async () => {
  const { said, fetchChunk } = speaker();
  const lines = [line('1', 'b'), line('# One'), line('2'), line('3', 'b')];
  const stems = await exportStems(lines, () => undefined, fetchChunk);
  expect(stems.map(({ character }) => character)).toEqual(['b', 'narrator']);
  // Takes are made character by character, not in story order, so "3" is the second take and has
  // the level 0.2.
  expect(said.map(([text]) => text)).toEqual(['1', '3', '2']);
  expect(await loudnessAt(stems[0]!.blob, 0.75)).toBeCloseTo(0.2, 1);
});
