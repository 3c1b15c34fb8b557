/*
 * Takes a short film through dubbing in the running application: load, translate, generate, change
 * a line, export, save, and open again after a restart. The film is made with the application's
 * own speech service, so the app has to run before there is a film. The exported file is judged by
 * its streams and length, and the saved project by the changed line, which must be there both
 * right after the restart and when it is opened from the list.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';
import { makeFilm } from '#tests/support/film.ts';
import { probe } from '#tests/support/recording.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

async function start(after?: App) {
  const app = await startApp({
    ...(after && { after }),
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: speechControl() },
  });
  const page = await app.page();
  // `exact` has an effect on strings only; a regular expression is matched as it is, so one that
  // fixes the beginning finds a longer name.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  return { app, page, button };
}

/** To the application's own speech service. */
const poster = (app: App) => (path: string, body: Record<string, unknown> | FormData) =>
  fetch(`http://127.0.0.1:${app.port}${path}`, {
    method: 'POST',
    ...(body instanceof FormData
      ? { body }
      : { body: JSON.stringify(body), headers: { 'content-type': 'application/json' } }),
  });

test('a film is dubbed, exported and saved, and is there again the next day', async () => {
  const { app, page, button } = await start();
  const post = poster(app);
  const { film, seconds } = await makeFilm({ post }, [
    ['Ada', 'Good morning.'],
    ['Bruno', 'Thank you.'],
  ]);

  await page.getByRole('button', { name: 'Dubbing', exact: true }).click();
  await page.getByRole('link', { name: 'Dubbing', exact: true }).click();
  await page.getByRole('heading', { name: 'Dub a video or a recording' }).waitFor();
  const content = Buffer.from(await film.arrayBuffer());
  await page.getByLabel('Choose file').setInputFiles({ name: film.name, mimeType: 'video/mp4', buffer: content });
  await button('Good morning.').waitFor();

  await button('Translate all').click();
  await button('Buenos días.').waitFor();
  await button('Generate dub').click();
  const dub = page.getByRole('radio', { name: 'Dub (es)' });
  await dub.waitFor();
  const player = page.getByRole('region', { name: 'Preview' });
  await player.getByRole('button', { name: 'Play', exact: true }).click();
  // The film first has to play past one second, so that the change to the dub has a place to keep.
  await player.getByText(/^0:01 \//).waitFor();
  await dub.click();
  // Gives false until the player has loaded the Spanish source, and 0 at its very start, so the
  // wait ends only with a dub that plays. A time of at least 1 then shows that it went on from the
  // same place.
  const place = () =>
    player
      .locator('video')
      .evaluate((video: HTMLVideoElement) => video.currentSrc.includes('lang=es') && video.currentTime);
  expect(await until('the dub to go on', place)).toBeGreaterThanOrEqual(1);

  await button('Gracias.').click();
  // Typed after the text that is there, which gives 'Gracias. Muchas gracias.'. Only this one of
  // the two lines has changed, hence the (1) on the button.
  await page.keyboard.type(' Muchas gracias.');
  await button('Regenerate changed lines (1)').click();
  await page.getByText('Up to date. Lines: 2').waitFor();

  const file = join(app.folders.home, 'film.mp4');
  // The path for the save dialog has to be set before the export opens it.
  await app.answerDialogs(file);
  await page.getByRole('status').getByRole('button', { name: 'Export' }).click();
  await page
    .getByRole('complementary', { name: 'Dubbing' })
    .getByRole('button', { name: 'Export', exact: true })
    .click();
  const saved = await until('the exported film', () => readFile(file).catch(() => null));
  const { streams, format } = await probe(saved);
  expect(streams.map(({ tags }) => tags?.['language'])).toContain('spa');
  // Half a second of difference is allowed; a dub that was cut off or appended to the film would
  // exceed it.
  expect(Math.abs(Number(format.duration) - seconds)).toBeLessThan(0.5);

  await page.getByRole('tab', { name: 'Projects' }).click();
  await button('Save').click();
  await page.getByText('Project saved').waitFor();
  await app.quit();

  const next = await start(app);
  await next.page.getByRole('button', { name: 'Dubbing', exact: true }).click();
  await next.page.getByRole('link', { name: 'Dubbing', exact: true }).click();
  await next.button('Gracias. Muchas gracias.').waitFor();
  await next.button('File actions').click();
  await next.page.getByRole('menuitem', { name: 'Remove video' }).click();
  // It was saved before the restart: nothing is asked.
  await next.button('Choose file').waitFor();
  // With the video removed, the changed line can only come back from the saved project.
  await next.page.getByRole('tab', { name: 'Projects' }).click();
  await next.button(/^film\.mp4/).click();
  await next.button('Gracias. Muchas gracias.').waitFor();
  await next.app.quit();
});
