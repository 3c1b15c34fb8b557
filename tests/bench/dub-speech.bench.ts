import { expect } from 'vitest';
import { generate, takeIn } from '#tests/support/dub.ts';
import { figure } from '#tests/support/figure.ts';
import { makeFilm } from '#tests/support/film.ts';
import { makeBook } from '#tests/support/narration.ts';
import { startSpeech } from '#tests/support/speech.ts';

const LINES = 60;
const SECONDS = 4;
const PLACES = ['el puerto', 'la estación', 'el mercado', 'la escuela', 'el jardín', 'la biblioteca'];

figure(`a dub of ${LINES} lines, against the same sentences as a book`, { atMost: 1.5 }, async () => {
  const speech = await startSpeech();
  const { film } = await makeFilm(speech, [['preset:nova', 'Good morning to all of you.']]);
  const { id } = await takeIn(speech, film);
  const lines = Array.from({ length: LINES }, (_, at) => ({
    id: String(at),
    start: at * SECONDS,
    end: (at + 1) * SECONDS,
    text: `A las ${at + 2} nos vemos delante de ${PLACES[at % PLACES.length]}.`,
  }));
  const began = performance.now();
  expect(await generate(speech, id, lines, { num_step: undefined })).toMatchObject({ type: 'done' });
  const dubbed = performance.now();
  const text = lines.map((line) => line.text).join('\n\n');
  const told = await makeBook(speech, '/audiobook', { text, language: 'Spanish', default_voice: null });
  expect(told.at(-1)).toMatchObject({ type: 'done', failed_chapters: [] });
  const [dub, book] = [dubbed - began, performance.now() - dubbed];
  console.log(`${(dub / 1000).toFixed(1)} s against ${(book / 1000).toFixed(1)} s`);
  return dub / book;
});
