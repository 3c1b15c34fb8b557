import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp, until, type App, type AppOptions } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'Good evening, and welcome aboard the night train to Trieste.';

const start = (options: AppOptions = {}) =>
  startApp({
    ...options,
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: '{}' },
  });

const script = (page: Page) => page.getByRole('textbox', { name: 'Script' });
const generate = (page: Page) => page.getByRole('button', { name: 'Generate' });
const latest = (page: Page) => page.getByRole('region', { name: 'Latest take' });

/** As a newcomer: nothing is there but the voice that comes with the application. */
async function chooseVoiceAndWrite(page: Page, words = WORDS) {
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await script(page).fill(words);
}

const order = async (app: App, conditions: Partial<Conditions>) => {
  const body = JSON.stringify({ conditions });
  const answer = await fetch(`http://127.0.0.1:${app.port}/control`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body,
  });
  expect(answer.status).toBe(200);
};

/** The loudest sample, of 1. */
function peakOf(wav: Buffer): number {
  const samples = new Int16Array(wav.buffer.slice(wav.byteOffset + 44, wav.byteOffset + (wav.length & ~1)));
  return samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0) / 32_768;
}

test('from the first start to a saved take, which is there again the next day', async () => {
  const app = await start();
  const page = await app.page();
  await chooseVoiceAndWrite(page);
  await expect.poll(() => generate(page).isEnabled()).toBe(true);
  await page.keyboard.press('Control+Enter');
  const take = latest(page);
  await take.getByRole('button', { name: 'Play' }).click();
  await take.getByText(/^0:0[1-9] \//).waitFor();

  const file = join(app.folders.home, 'Night train.wav');
  await app.answerDialogs(file);
  await take.getByRole('button', { name: 'Save file' }).click();
  await page.getByText(`Saved as ${file}`).waitFor();
  const sound = await readFile(file);
  expect(sound.subarray(0, 4).toString()).toBe('RIFF');
  expect(peakOf(sound)).toBeGreaterThan(0.1);

  await app.quit();
  const again = await start({ after: app });
  const nextDay = await again.page();
  await expect.poll(() => script(nextDay).inputValue()).toBe(WORDS);
  await nextDay.getByRole('button', { name: 'Takes', exact: true }).click();
  const library = nextDay.getByRole('complementary', { name: 'Voice' });
  await library.getByText(WORDS).waitFor();
  await again.quit();
});

test('a script outlives the end of the host, one second after the last letter', async () => {
  const app = await start();
  await chooseVoiceAndWrite(await app.page(), '');
  await script(await app.page()).pressSequentially(WORDS);
  await new Promise((resolve) => setTimeout(resolve, 1000));
  app.host.kill('SIGKILL');
  await app.ended;
  await app.gone();
  const again = await start({ after: app });
  await expect.poll(async () => script(await again.page()).inputValue()).toBe(WORDS);
  await again.quit();
});

test('a take that is stopped or breaks off leaves the words, says why, and lets the next one work', async () => {
  const app = await start();
  const page = await app.page();
  await chooseVoiceAndWrite(page);
  const failure = page.getByRole('alert');
  const works = async () => {
    await order(app, {});
    await generate(page).click();
    await latest(page).waitFor();
    await latest(page).getByRole('button', { name: 'Close' }).click();
    expect(await script(page).inputValue()).toBe(WORDS);
  };

  const stages: [stage: string, conditions: Partial<Conditions>][] = [
    ['Loading model…', { loadStageMs: 2000 }],
    ['Generating…', { secondsPerCharacter: 1 }],
    ['Receiving audio…', { rules: [{ on: 'POST /generate', bytesPerSecond: 10_000 }] }],
  ];
  for (const [stage, conditions] of stages) {
    await order(app, conditions);
    await generate(page).click();
    await page.getByRole('button', { name: stage }).waitFor();
    await page.getByRole('button', { name: 'Stop generating' }).click();
    await generate(page).waitFor();
    expect(await failure.count()).toBe(0);
  }
  await works();

  await order(app, { rules: [{ on: 'POST /generate', cutAfter: 20_000 }] });
  await generate(page).click();
  await failure.getByText('The backend does not answer.').waitFor();
  await works();

  await order(app, { secondsPerCharacter: 1 });
  await generate(page).click();
  await page.getByRole('button', { name: 'Generating…' }).waitFor();
  const body = JSON.stringify({ signal: 'SIGKILL' });
  const headers = { 'content-type': 'application/json' };
  await fetch(`http://127.0.0.1:${app.port}/control/exit`, { method: 'POST', headers, body });
  const stage = () => page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage);
  await until('the host to notice', async () => (await stage()) === 'crashed');
  await page.evaluate(() => window.ondrelle.backend.restart());
  await until('the service to be back', async () => (await stage()) === 'ready');
  await failure.getByText('The backend does not answer.').waitFor();
  await works();
  await app.quit();
});
