/*
 * Follows recordings on their way to text. In the first test a film's sound track is transcribed
 * while another page is open, and its lines must name two speakers with times. In the second, two
 * microphone recordings outlive a killed app; the next app tries one again with the built service
 * and then with another server, and at last saves and deletes what is left. Both tests share the
 * environment that starts the built speech service, and the second hands the ended app to its
 * successor through `after`.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { type App, startApp, until } from '#tests/support/app.ts';
import { speak } from '#tests/support/dictation.ts';
import { makeFilm } from '#tests/support/film.ts';
import { fakeMicrophone } from '#tests/support/microphone.ts';
import { savedAs } from '#tests/support/recording.ts';
import { secondLater } from '#tests/support/second-later.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const env = {
  KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, join(import.meta.dirname, '../../dist/speech/index.js')]),
  KESTRANE_SPEECH_CONTROL: speechControl(),
};

test('an interview becomes a text with two speakers and times, though its page was left meanwhile', async () => {
  const app = await startApp({ env });
  const page = await app.page();
  const open = (name: string) => page.getByRole('link', { name, exact: true }).first().click();
  await open('Transcriptions');
  await page.getByRole('radio', { name: 'Accurate' }).click();
  await page.getByRole('switch', { name: 'Tell speakers apart' }).click();

  const post = (path: string, body: Record<string, unknown> | FormData) =>
    fetch(`http://127.0.0.1:${app.port}${path}`, { method: 'POST', body: body as FormData });
  const { film } = await makeFilm({ post }, [
    ['Ada', 'What do you look at first?'],
    ['Bruno', 'The flags tell me the wind.'],
  ]);
  const interview = join(app.folders.home, 'interview.mp3');
  // `-vn` drops the picture, so that a plain sound file is uploaded.
  await writeFile(interview, await (await savedAs('interview.mp3', await film.bytes(), '-vn')).bytes());

  await page.locator('main input[type=file]').first().setInputFiles(interview);
  // The page is left only when the work has visibly begun; otherwise the test wouldn't show that
  // it goes on without the page.
  await page.getByText('Transcribing…').waitFor();
  await open('Workflows');
  await page.getByRole('button', { name: 'Open', exact: true }).click();

  const transcript = page.getByRole('article');
  await transcript.getByText('What do you look at first? The flags tell me the wind.').waitFor();
  await transcript.getByRole('button', { name: 'Lines with times' }).click();
  const lines = transcript.getByRole('listitem');
  await expect.poll(() => lines.allTextContents()).toHaveLength(2);
  const [first, second] = await lines.allTextContents();
  // `textContent` joins the parts of a line without spaces, so the speaker's number runs into the
  // time: "Speaker 10.0s – 1.8sWhat do you look at first?" is speaker 1 from 0.0 to 1.8 seconds.
  // Each time has one digit before the point, so both lines must lie below ten seconds.
  expect(first).toMatch(/^Speaker 1\d\.\ds – \d\.\dsWhat do you look at first\?$/);
  expect(second).toMatch(/^Speaker 2\d\.\ds – \d\.\dsThe flags tell me the wind\.$/);
  await app.quit();
});

test('what was recorded waits through a crash, also beside another one, until there is a server that writes it down', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-microphone-'));
  // Registered at once, so that the folder also goes when the test fails; `force` keeps a folder
  // that is already gone from being an error.
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const microphone = await fakeMicrophone(folder);
  const options = { env: { ...env, ...microphone.env } };
  const open = async (app: App) => {
    const page = await app.page();
    // The state is asked for inside the page, through the app's own bridge, and nothing is opened
    // until the service is ready.
    await until('the speech service', () =>
      page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage === 'ready'),
    );
    await page.getByRole('link', { name: 'Transcriptions', exact: true }).first().click();
    return page;
  };
  const app = await startApp(options);
  const page = await open(app);
  await microphone.play([await speak(page, 'Nobody else has ever heard these words.')], 0);
  await fetch(`http://127.0.0.1:${app.port}/history`, { method: 'DELETE' });
  const another = (here: Page) => here.getByRole('button', { name: '1 more recording without text' });
  // What shows that a recording was kept, in the order of the two rounds below: after the first it
  // can be saved, after the second one more is counted beside it.
  const waiting = [page.getByRole('button', { name: 'Save file' }), another(page)];
  // The rounds press Enter without choosing a button again, so the focus has to stay on this one
  // while its label changes.
  await page.getByRole('button', { name: 'Record', exact: true }).focus();
  for (const recording of waiting) {
    await page.keyboard.press('Enter');
    await page.locator('button:focus', { hasText: 'Stop recording' }).waitFor();
    await sleep(2500);
    await page.keyboard.press('Enter');
    await recording.waitFor();
    // Enter on a button that is still marked as disabled could be lost, so the next round waits
    // until that mark is gone.
    await page.locator('button:focus:not([aria-disabled=true])', { hasText: 'Record' }).waitFor();
  }
  await secondLater(page);
  // SIGKILL can't be caught, so nothing can be saved on the way out: what the next app shows must
  // have been stored before.
  app.host.kill('SIGKILL');
  // Both waits come before the next start, so that the two apps don't run side by side.
  await app.ended;
  await app.gone();

  const next = await startApp({ ...options, after: app });
  const later = await open(next);
  const retry = later.getByRole('button', { name: 'Transcribe again' });
  const unknown = later.getByText('No words were understood');
  // The other recording is folded away behind this button; opened, each of the two has its own way
  // to be tried again.
  await another(later).click();
  await expect.poll(() => retry.count()).toBe(2);
  await retry.first().click();
  await unknown.waitFor();
  // The attempt that found no words has used up its button, and the other recording keeps its own.
  expect(await retry.count()).toBe(1);

  // Gives the same text for whatever it is asked, so "Heard elsewhere." can come from no other
  // engine.
  const server = await startWayStation(() => ({ json: { text: 'Heard elsewhere.', language: 'english' } }));
  const send = (path: string, method: string, body: object) =>
    fetch(`http://127.0.0.1:${next.port}${path}`, {
      method,
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
  // The address is stored before the engine that needs it is selected, and both come before the
  // retry.
  await send('/api/settings/asr-openai-compat', 'PUT', { base_url: `${server.url}/v1`, model: '' });
  await send('/engines/select', 'POST', { family: 'asr', backend_id: 'openai-compat-asr' });
  await later.getByRole('button', { name: 'Retry', exact: true }).click();
  await later.getByRole('article').getByText('Heard elsewhere.').waitFor();
  // The text belongs to the recording that was retried; the other one still waits.
  expect(await retry.count()).toBe(1);

  const file = join(next.folders.home, 'kept.wav');
  await next.answerDialogs(file);
  await later.getByRole('button', { name: 'Save file' }).click();
  // A file that can't be read yet counts as length 0, and polling goes on.
  await expect.poll(async () => (await readFile(file).catch(() => '')).length).toBeGreaterThan(10_000);
  await later.getByRole('button', { name: 'Delete', exact: true }).last().click();
  // The second "Delete" is the confirmation, found inside a group so as not to hit the first
  // button again.
  await later.getByRole('group').getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => retry.count()).toBe(0);
  await next.quit();
});
