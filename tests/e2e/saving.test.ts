/*
 * Saves audio through the application's dialog and looks at the resulting files. The first test
 * uses the real dialog, operated by keyboard on a display of its own, with a take from the speech
 * service. The second answers the dialog in advance and saves an endless-seeming stream, so that
 * the application can be ended halfway. In both, a save is started without being awaited, since it
 * can't finish until the test has acted.
 */
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { startByteSource } from '#tests/support/byte-source.ts';
import { seatPerson } from '#tests/support/person.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('a spoken take goes where a person says in a dialog that stays before the window and ends with it', async () => {
  const person = await seatPerson();
  const app = await startApp({
    env: {
      DISPLAY: person.display,
      ONDRELLE_HEADLESS: undefined,
      // The dialog is the real one.
      PATH: process.env['PATH'],
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
    },
  });
  const page = await app.page();
  await until('the speech service', () =>
    page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage === 'ready'),
  );
  // The take's name comes in a response header, and the address to save from is built with it.
  const take = await page.evaluate(async () => {
    const body = new FormData();
    body.set('text', 'Good morning');
    return (await fetch('/api/generate', { method: 'POST', body })).headers.get('x-audio-path');
  });
  const save = () =>
    page.evaluate(
      (url) => window.ondrelle.files.saveAudio({ url, suggestedName: 'morning.wav' }),
      `/api/audio/${take}`,
    );

  const cancelled = save();
  await person.turnTo('zenity');
  await person.press('Escape');
  expect(await cancelled).toEqual({ canceled: true });

  const saved = save();
  await person.turnTo('zenity');
  await until('the dialog to stay in front', async () => (await person.reachFor('ondrelle')) === 'Ondrelle');
  // Selects the suggested name, so the typed path replaces it.
  await person.press('ctrl+a');
  const path = join(app.folders.root, 'Guten Morgen.wav');
  await person.type(path);
  await person.press('Return');
  expect(await saved).toEqual({ canceled: false, path });
  // A WAV file begins with these four letters, so the audio itself was written and not an error
  // text.
  expect((await readFile(path)).subarray(0, 4).toString()).toBe('RIFF');

  // The call is cut off by the kill below. Its rejection is expected and must not fail the run.
  save().catch(() => {});
  await person.turnTo('zenity');
  app.host.kill('SIGKILL');
  await app.gone();
});

test.each(['quit', 'killed'])(
  'a large save whose application is %s in the middle leaves no part of it behind',
  async (end) => {
    const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
    await startByteSource(app.port);
    const folder = join(app.folders.root, 'saved');
    await mkdir(folder);
    await app.answerDialogs(join(folder, 'audiobook.wav'));
    const page = await app.page();
    // 100,000 megabytes don't arrive within the test, so the save is certain to be under way when
    // the end comes.
    page
      .evaluate(() =>
        window.ondrelle.files.saveAudio({ url: '/api/book?megabytes=100000', suggestedName: 'audiobook.wav' }),
      )
      .catch(() => {});
    await until('the save to begin', async () => (await readdir(folder)).length > 0);
    // A quit clears up before the application is gone. After a kill the part is still there, and
    // the next start has to remove it.
    if (end === 'quit') {
      await app.quit();
      expect(await readdir(folder)).toEqual([]);
      return;
    }
    app.host.kill('SIGKILL');
    await app.gone();
    expect(await readdir(folder)).toHaveLength(1);
    const next = await startApp({ after: app, env: { ONDRELLE_SKIP_BACKEND: '1' } });
    await until('the part to be removed', async () => (await readdir(folder)).length === 0);
    await next.page();
    await next.quit();
  },
);
