/*
 * Gives placeWords one text of four sentences, a list of timed pieces and a length of 8, and
 * compares the lines that come back. However poor the times are, the lines together must hold all
 * four sentences in their order.
 */
import { placeWords } from '#speech/outside/place-words.ts';
import { expect, test } from 'vitest';

test('no word of a transcription server is lost, whatever it tells of the times', () => {
  const text = 'One. Two. Three. Four.';
  const place = (...told: [start: number, end: number, text: string][]) =>
    placeWords(
      text,
      told.map(([start, end, words]) => ({ start, end, text: words })),
      8,
    ).map((line) => [line.start, line.end, line.text]);
  const sound = [
    [0, 1, 'One.'],
    [2, 3, 'Two.'],
    [4, 5, 'Three.'],
    [6, 7, 'Four.'],
  ] as const;
  const all = sound.map(([start, end, words]): [number, number, string] => [start, end, words]);
  expect(place(...all)).toEqual(sound);
  expect(place(...all.toReversed())).toEqual(sound);
  // Times up to 7000 against a length of 8 are taken as thousandths: 6000 becomes 6.
  expect(place(...all.map(([start, end, words]): (typeof all)[0] => [start * 1000, end * 1000, words]))).toEqual(sound);
  expect(place(...all.map(([start, , words]): (typeof all)[0] => [start, 0, words]))).toEqual([
    [0, 2, 'One.'],
    [2, 4, 'Two.'],
    [4, 6, 'Three.'],
    [6, 8, 'Four.'],
  ]);
  // A piece without length joins the next one, and the end 30 is cut to 8.
  expect(place([0, 1, 'One.'], [1, 1, 'Two.'], [1, 3, 'Three.'], [3, 30, 'Four.'])).toEqual([
    [0, 1, 'One.'],
    [1, 3, 'Two. Three.'],
    [3, 8, 'Four.'],
  ]);
  expect(place([0, 1, 'One. Two.'], [2, 9, 'Three.'], [9, 10, 'Four.'])).toEqual([
    [0, 1, 'One. Two.'],
    [2, 8, 'Three. Four.'],
  ]);
  expect(place([0, 1, 'One.'], [2, 3, ''], [3, 5, ''], [6, 7, 'Four.'])).toEqual([
    [0, 1, 'One.'],
    [2, 5, 'Two. Three.'],
    [6, 7, 'Four.'],
  ]);
  // A sentence that was not told fills the gap between its neighbours, here 1 to 4.
  expect(place([0, 1, 'One.'], [4, 5, 'Three.'])).toEqual([
    [0, 1, 'One.'],
    [1, 4, 'Two.'],
    [4, 5, 'Three.'],
    [5, 8, 'Four.'],
  ]);
  for (const told of [[], [[0, 0, '']], all.map(([, , words]) => [0, 0, words])] as [number, number, string][][])
    expect(place(...told)).toEqual([[0, 8, text]]);
});
