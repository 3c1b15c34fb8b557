/*
 * Makes a take by calling the speech service from the page, plays it from the Takes tab and
 * follows the audio element in the dock. Playing must go on when the hash leads to another view,
 * and closing the dock must remove it.
 */
import { expect, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';

test('a take of the speech service is listed, and plays on while the page changes', async () => {
  const app = await startApp();
  const page = await app.page();
  await until('the speech service', () => page.evaluate(async () => (await fetch('/api/health')).ok));
  // Not over before a slow machine has changed the page.
  const text = 'The night train left the harbour at ten past nine, and nobody on the platform saw it go. '
    .repeat(8)
    .trim();
  await page.evaluate(async (words) => {
    const body = new FormData();
    body.append('text', words);
    await fetch('/api/generate', { method: 'POST', body });
  }, text);

  await page.getByRole('tab', { name: 'Takes' }).click();
  await page.getByText(text).hover();
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  const dock = page.getByRole('region', { name: 'Now playing' });
  // Reads the time from the element itself, so a dock that shows but does not play cannot pass.
  const position = () => dock.locator('audio').evaluate((sound: HTMLAudioElement) => sound.currentTime);
  await until('the sound', async () => (await position()) > 0.3);
  await page.evaluate(() => void (location.hash = '/settings/general'));
  await page.getByRole('heading', { name: 'General' }).first().waitFor();
  // Taken once the new view is up: the 0.3 seconds beyond it must have been played after the
  // change.
  const before = await position();
  await until('the sound to go on', async () => (await position()) > before + 0.3);
  await dock.getByRole('button', { name: 'Close' }).click();
  expect(await dock.count()).toBe(0);
});
