/*
 * Starts with a speech service that has no models, installs one voice through the page, then
 * writes, generates and plays a sentence. Each wait shows that the step before it took effect, so
 * their order matters.
 */
import { join } from 'node:path';
import { test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('from no model at all to the first sentence with one press, and no network', async () => {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify({ withoutModels: true }),
    },
  });
  const page = await app.page();
  await page.getByRole('button', { name: 'Set up' }).click();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await page.getByText('Speech is not ready yet').waitFor({ state: 'detached' });
  await page.getByRole('textbox', { name: 'Script' }).fill('My first sentence.');
  await page.getByRole('button', { name: 'Generate' }).click();
  const take = page.getByRole('region', { name: 'Latest take' });
  await take.getByRole('button', { name: 'Play' }).click();
  // Only a position from 0:01 to 0:09 counts, so a player that stays at 0:00 fails.
  await take.getByText(/^0:0[1-9] \//).waitFor();
  await app.quit();
});
