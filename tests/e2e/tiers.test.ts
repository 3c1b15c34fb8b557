/*
 * Sets the slider "Speed and quality" to its two ends by keyboard, makes a take at each and
 * compares what was asked for and what came back. The step count is read from the request that the
 * page sent, the time from the headers of the answer, and the sound from the service. Maximum has
 * to be chosen last, because the app that starts after the quit must still show it and use it.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp, until, type AppOptions, type App } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
/**
 * `env` stands after the spread, so an `env` among the options would be replaced as a whole.
 */
const start = (options: AppOptions = {}) =>
  startApp({ ...options, env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) } });

async function openChoice(page: Page) {
  await page.getByRole('button', { name: 'Speed and quality' }).click();
  const slider = page.getByRole('slider', { name: 'Speed and quality' });
  // The slider may still be disabled when it appears, and keys pressed then would change nothing.
  await until('the choice', () => slider.isEnabled());
  return slider;
}

async function choose(page: Page, key: 'Home' | 'End', tier: string) {
  const slider = await openChoice(page);
  await slider.focus();
  await page.keyboard.press(key);
  await page.getByText(`${tier} is in use`).first().waitFor();
  await page.keyboard.press('Escape');
}

/** Makes a take, and tells what it was asked for and what came of it. */
async function speak({ port }: App, page: Page) {
  // Waiting begins before the click and is awaited after it, or a quick answer could be missed.
  const answered = page.waitForResponse((response) => response.url().endsWith('/api/generate'));
  await page.getByRole('button', { name: 'Generate' }).click();
  const response = await answered;
  // Latin-1 gives one character for each byte, so binary parts of the form do no harm to the
  // search. `\s+` spans the line breaks between the field's header and its value. Without the
  // field `steps` becomes NaN, which equals neither 8 nor 64.
  const [, steps] = /name="num_step"\s+(\d+)/.exec(response.request().postDataBuffer()?.toString('latin1') ?? '') ?? [];
  const { 'x-gen-time': seconds, 'x-audio-path': file } = response.headers();
  // From the service: the browser soon lets go of a body that the page has read.
  const sound = await (await fetch(`http://127.0.0.1:${port}/audio/${file}`)).arrayBuffer();
  return { steps: Number(steps), seconds: Number(seconds), sound: Buffer.from(sound) };
}

test('the best takes more steps and time than the fastest and sounds otherwise, also after a restart', async () => {
  const app = await start();
  const page = await app.page();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await page.getByRole('textbox', { name: 'Script' }).fill('The lights of the harbour go out one by one. '.repeat(4));
  await choose(page, 'Home', 'Fast');
  const fast = await speak(app, page);
  await choose(page, 'End', 'Maximum');
  const best = await speak(app, page);
  expect([fast.steps, best.steps]).toEqual([8, 64]);
  expect(best.seconds).toBeGreaterThan(fast.seconds);
  expect(best.sound.equals(fast.sound)).toBe(false);
  await app.quit();

  const again = await start({ after: app });
  const nextDay = await again.page();
  expect(await (await openChoice(nextDay)).getAttribute('aria-valuetext')).toBe('Maximum');
  await nextDay.keyboard.press('Escape');
  expect((await speak(again, nextDay)).steps).toBe(64);
  await again.quit();
});
