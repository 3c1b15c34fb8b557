/*
 * Runs workflows from template to saved file and checks that a broken run is taken up again. The
 * first test passes through five templates, and the sound saved by the first one is the input of
 * the later ones that need a recording. The second delays a request, kills the app, lets a request
 * fail and counts the takes at the end. The helpers split the work between the page, which chooses
 * and runs, and the service's own port, where the history is read and conditions are set.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp, type App, type AppOptions } from '#tests/support/app.ts';
import { processesWith } from '#tests/support/processes.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

async function start(options: AppOptions = {}) {
  // The `env` given here replaces one in the options, while others such as `after` pass through.
  const app = await startApp({
    ...options,
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: speechControl() },
  });
  const page = await app.page();
  await page.getByRole('link', { name: 'Workflows', exact: true }).click();
  return { app, page };
}

/**
 * With a body the method is POST unless another is named, and without one it is GET. An answer
 * that isn't ok fails the test with the path as its message, so callers can read the result at
 * once.
 */
const ask = async (app: App, path: string, body?: object, method = body ? 'POST' : 'GET') => {
  const init = body && { body: JSON.stringify(body), headers: { 'content-type': 'application/json' } };
  const answer = await fetch(`http://127.0.0.1:${app.port}${path}`, { method, ...init });
  expect(answer.ok, path).toBe(true);
  return answer;
};
/**
 * Tells the running service how to behave; an app that is started later gets its own order.
 */
const order = (app: App, conditions: Partial<Conditions>) => ask(app, '/control', { conditions }, 'PUT');
const takes = async (app: App) => ((await (await ask(app, '/history')).json()) as { text: string }[]).length;

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const runner = (page: Page) => page.getByRole('complementary', { name: 'Export' });
/**
 * Finds a node by a part of its text, so the name has to be one that no other node in the workflow
 * contains.
 */
const step = (page: Page, name: string) => page.locator('.react-flow__node', { hasText: name });

async function take(page: Page, template: string) {
  await button(page, 'New from template').click();
  await button(page, template).click();
}

async function chooseVoice(page: Page, of: string) {
  // The step has to be selected first, as "Target voice" is looked for on the whole page.
  await step(page, of).click();
  await page.getByRole('button', { name: 'Target voice' }).click();
  await page.getByRole('option', { name: 'Demo voice' }).click();
}

/** From the open workflow to its first saved file. */
async function runAndSave(app: App, page: Page, file: string) {
  // This button opens the pane, and the "Run" inside the pane starts the work.
  await button(page, 'Run').click();
  const pane = runner(page);
  await pane.getByRole('button', { name: 'Run' }).click();
  await pane.getByText('1 of 1 ready').waitFor();
  const path = join(app.folders.home, file);
  await app.answerDialogs(path);
  await pane.getByRole('button', { name: 'Export' }).click();
  // A missing file reads as null, so polling waits until the export has created it.
  await expect.poll(() => readFile(path).catch(() => null)).not.toBeNull();
  return readFile(path);
}

test('each template for speech and recordings leads from the picker to a saved file', async () => {
  const { app, page } = await start();

  await take(page, 'Read scripts');
  await chooseVoice(page, 'Speak');
  const spoken = await runAndSave(app, page, 'lesson.wav');
  // A WAV file starts with these four letters, which tells sound from an error text saved under
  // the same name.
  expect(spoken.subarray(0, 4).toString()).toBe('RIFF');

  await take(page, 'Read scripts, even loudness');
  await chooseVoice(page, 'Speak');
  expect((await runAndSave(app, page, 'even.wav')).subarray(0, 4).toString()).toBe('RIFF');

  // The lesson spoken above serves as the recording from here on, so the first template has to run
  // before the others.
  const recording = join(app.folders.home, 'Guide.wav');
  await writeFile(recording, spoken);
  const addRecording = async () => {
    await page.locator('input[type=file]').setInputFiles(recording);
    await page.getByText('Guide.wav').waitFor();
  };
  await take(page, 'Turn speech into text');
  await addRecording();
  // The text must begin with the words that the first template had spoken, which ties this result
  // to that recording.
  expect((await runAndSave(app, page, 'guide.txt')).toString()).toMatch(/^Welcome to the first lesson\./);

  await take(page, 'Change the voice');
  await addRecording();
  await chooseVoice(page, 'Change voice');
  expect((await runAndSave(app, page, 'voice.wav')).subarray(0, 4).toString()).toBe('RIFF');

  await take(page, 'Translate speech');
  await addRecording();
  await chooseVoice(page, 'Speak');
  expect((await runAndSave(app, page, 'spanish.wav')).subarray(0, 4).toString()).toBe('RIFF');
  const [latest] = (await (await ask(app, '/history')).json()) as { text: string }[];
  // The history holds the text that was spoken, so its newest entry shows that the translation,
  // and not the English original, reached the voice.
  expect(latest?.text).toMatch(/^Bienvenido a la primera lección\./);
  await app.quit();
});

test('a run goes on after a crash and after a failure, and makes nothing twice', async () => {
  const { app, page } = await start();
  await take(page, 'Read scripts, even loudness');
  await step(page, 'Start').click();
  // The lines of dashes part the text into three scripts, hence the "of 3" in the counts below.
  await page.getByRole('textbox', { name: 'Scripts' }).fill('One.\n---\nTwo.\n---\nThree.');
  await chooseVoice(page, 'Speak');
  const on = 'POST /tools/normalize-speech';
  // The first request for even loudness uses up the first rule and goes through. The next one
  // falls to the second rule and hangs for 600,000 ms, which is ten minutes, so the run stands
  // still at a known point: one script ready, the second spoken but not finished.
  await order(app, {
    rules: [
      { on, times: 1 },
      { on, delayMs: 600_000 },
    ],
  });
  await button(page, 'Run').click();
  await runner(page).getByRole('button', { name: 'Run' }).click();
  await runner(page).getByText('1 of 3 ready').waitFor();
  // Two takes with one result ready: the second script's speech already exists when the app is
  // killed.
  await expect.poll(() => takes(app)).toBe(2);
  await runner(page).getByRole('listitem').nth(1).getByText('Even loudness').waitFor();
  // Kills each process found by the app's folder, so that none is left to finish the work or tidy
  // up.
  for (const { pid } of processesWith(app.folders.root)) process.kill(pid, 'SIGKILL');
  await app.gone();

  const { app: again, page: next } = await start({ after: app });
  await button(next, 'Run').click();
  const pane = runner(next);
  // The interrupted script must not seem to be running still after the restart.
  await pane.getByRole('listitem').nth(1).getByText('Cancelled').waitFor();
  // The next request for even loudness fails once; the rule is then used up, and the second retry
  // gets through.
  await order(again, { rules: [{ on, times: 1, status: 500, body: { detail: 'Out of memory' } }] });
  await button(next, 'Retry').click();
  await pane.getByRole('alert').getByText('Out of memory').waitFor();
  await button(next, 'Retry').click();
  await pane.getByText('3 of 3 ready').waitFor();
  // Two takes from before the crash and one for the third script make three. Had either retry
  // spoken the second script again, there would be more.
  expect(await takes(again)).toBe(3);
  await again.quit();
});
