/*
 * Follows one script and one description through the voice design page, with the built speech
 * service as the backend. The script has to survive each step, while the description belongs to
 * the voice: a gallery voice empties it, and a kept voice brings its own traits back.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
/**
 * The command is passed as a JSON array, so a path with blanks stays one argument. It runs under
 * the same Node as the tests.
 */
const env = { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) };

const openPage = (page: Page, path: string) => page.evaluate((to) => void (location.hash = to), path);

test('a described voice speaks and is kept; leaving, a gallery voice and a reload lose nothing', async () => {
  const app = await startApp({ env });
  const page = await app.page();
  const description = page.getByRole('textbox', { name: 'Describe the voice' });
  const script = page.getByRole('textbox', { name: 'Script' });
  // The button carries the name of the voice in use, so waiting for it proves that the choice has
  // taken effect.
  const speaker = (name: string) => page.getByRole('button', { name: `Change voice: ${name}` });

  await openPage(page, '/design');
  await script.fill('Mind the step.');
  await description.fill('An old woman with a low voice');
  await page.getByText('Female · Elderly · Low').waitFor();
  await description.press('Control+Enter');
  await page.getByRole('region', { name: 'Latest take' }).waitFor();
  await page.getByRole('textbox', { name: 'Name' }).fill('The Keeper');
  await page.getByRole('textbox', { name: 'Name' }).press('Enter');
  await speaker('The Keeper').waitFor();

  // Gone before the change is on the disk.
  await script.fill('Mind the second step.');
  await openPage(page, '/gallery');
  await page.getByRole('searchbox').fill('midnight storyteller');
  await page
    .getByRole('article', { name: 'Midnight Storyteller' })
    .getByRole('button', { name: /^Use voice/ })
    .press('Enter');
  await speaker('Midnight Storyteller').waitFor();
  expect([await script.inputValue(), await description.inputValue()]).toEqual(['Mind the second step.', '']);

  await description.fill('A young man');
  await page.reload();
  // Nothing waited for a save before the reload, and the field may be filled only some time after
  // the page is there, hence the poll.
  await expect.poll(() => description.inputValue()).toBe('A young man');
  await page.getByText('Male · Young adult').waitFor();
  await speaker('Voice design').press('Enter');
  await page.getByRole('button', { name: 'The Keeper', exact: true }).press('Enter');
  await page.getByText('Female · Elderly · Low').waitFor();
  expect(await script.inputValue()).toBe('Mind the second step.');
});
