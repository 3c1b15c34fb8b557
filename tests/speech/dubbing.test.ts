import { takeIn } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

test('a film in which two voices take turns becomes the lines of two speakers', async () => {
  const speech = await startSpeech();
  const talk: [string, string][] = [
    ['Ada', 'Good morning. Did you sleep well?'],
    ['Bruno', 'Not at all, the rain was far too loud.'],
    ['Ada', 'Then let us stay here for another day.'],
  ];
  const { film, said } = await makeFilm(speech, talk);
  const { prepared, told, lines } = await takeIn(speech, film);
  expect(prepared.at(-1)).toMatchObject({ type: 'ready' });
  expect(prepared).toContainEqual(expect.objectContaining({ type: 'demucs_done', has_bg: true }));
  expect(told.at(-1)).toEqual({ type: 'done' });
  expect(lines.map(({ text, speaker_id }) => [speaker_id, text])).toEqual([
    ['Speaker 1', talk[0]![1]],
    ['Speaker 2', talk[1]![1]],
    ['Speaker 1', talk[2]![1]],
  ]);
  for (const [i, { start, end }] of lines.entries()) {
    expect(Math.abs(start - said[i]!.start)).toBeLessThan(0.2);
    expect(Math.abs(end - said[i]!.end)).toBeLessThan(0.4);
  }
});
