/*
 * Exercises three tools of the speech service: shortening a line to fit its time, reading a
 * direction for a voice, and looking into a media file. The first test calls the shortening
 * directly, while the others go through a running service and so cover status codes and error
 * texts too. The file checks depend on one clip in the media folder of the tests.
 */
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, relative } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';
import { shorterWordings } from '#speech/dubbing/shorten.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';

/**
 * Takes the last wording that is offered. Where nothing can be shortened there is none, and the
 * text itself is returned.
 */
const fitted = (text: string, language: string) => [...shorterWordings(text, language)].at(-1) ?? text;

test('a shorter wording says the same', () => {
  expect(fitted('In order to leave on time, we really do not have to run (I think).', 'en')).toBe(
    'To leave on time, we don’t have to run.',
  );
  expect(fitted('The mill, which is very old, burns.', 'en')).toBe('The mill burns.');
  expect(fitted('Ich bin eigentlich sehr müde.', 'de')).toBe('Ich bin müde.');
  // Here the words that are otherwise dropped carry the meaning: without `just` or `very` the
  // denial would say something else, and `Absolutely` is the whole answer.
  for (const whole of ['It isn’t just cheap.', 'Really? Absolutely.', 'He isn’t very well.'])
    expect(fitted(whole, 'en')).toBe(whole);
});

test('shortens a line until it fits its time, and says when it does not', async () => {
  const speech = await startSpeech();
  const fit = async (text: string, slot_seconds: number) =>
    (await (await speech.post('/tools/rate-fit', { text, slot_seconds, target_lang: 'en' })).json()) as object;
  const text = 'We are really very sorry, but at this point in time the ferry does not leave.';
  const short = 'We are sorry, but now the ferry doesn’t leave.';
  // Nine seconds are enough, so no shortening is even tried and the text comes back unchanged.
  expect(await fit(text, 9)).toMatchObject({ text, attempts: 0, method: 'as it is' });
  const easy = await fit(text, 3);
  expect(easy).toMatchObject({ text: short, ratio: expect.closeTo(0.95, 0.1) as number });
  expect(easy).not.toHaveProperty('error');
  // One second is too little even for the shortest wording. That wording is still returned,
  // together with an error, so the caller has something to work with.
  expect(await fit(text, 1)).toMatchObject({ text: short, error: expect.stringContaining('too long') as string });
  expect((await speech.post('/tools/rate-fit', { text, slot_seconds: 0 })).status).toBe(422);
});

test('reads a direction as the voices do, and looks into a file', async () => {
  const speech = await startSpeech();
  const ask = async (path: string, body: object) => {
    const answer = await speech.post(path, body as Record<string, unknown>);
    // Puts the HTTP status beside the fields of the answer, so that one comparison can cover both.
    return { status: answer.status, ...((await answer.json()) as object) };
  };
  expect(await ask('/tools/direction', { text: 'Whisper it, sadly and slowly' })).toMatchObject({
    tokens: ['whisper', 'sad', 'melancholic', 'calm'],
    rate_bias: expect.stringMatching(/^−/) as string,
  });
  // The tokens do not follow the order of the text: `Warm` is said first, but `calm` comes first
  // in the list.
  expect(await ask('/tools/direction', { text: 'Warm and unhurried' })).toMatchObject({ tokens: ['calm', 'warm'] });
  expect(await ask('/tools/direction', { text: 'banana' })).toHaveProperty('error');

  const film = join(import.meta.dirname, '../media/clip.mp4');
  const found = { streams: expect.any(Array) as object[] };
  // The same clip is named in quotes, as a file URL and from the home folder. The last form may
  // contain `..` steps if the clip lies outside that folder.
  for (const path of [`"${film}"`, pathToFileURL(film).href, `~/${relative(homedir(), film)}`])
    expect(await ask('/tools/probe', { path }), path).toMatchObject(found);
  const sent = await speech.post(
    '/tools/probe-upload',
    formOf({ media: new File([await readFile(film)], 'My film.mp4') }),
  );
  expect(await sent.json()).toMatchObject({ ...found, format: { filename: 'My film.mp4' } });
  // A path without a folder, a URL that names another host, a folder and a source file are all
  // refused with 422. Only a proper path at which nothing lies gives 404.
  for (const [path, status] of [
    ['clip.mp4', 422],
    ['file://elsewhere/clip.mp4', 422],
    [import.meta.dirname, 422],
    [`${film}.lost`, 404],
    [import.meta.filename, 422],
  ] as const)
    expect(await ask('/tools/probe', { path }), path).toMatchObject({ status, detail: expect.any(String) as string });
});
