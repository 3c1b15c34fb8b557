import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'We kept the lamp burning through the whole of that winter.';

test('a recording becomes a saved voice that speaks the next take', async () => {
  const app = await startApp({ env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) } });
  const page = await app.page();
  const main = page.getByRole('main');
  const library = page.getByRole('complementary', { name: 'Voice', exact: true });
  const script = page.getByRole('textbox', { name: 'Script' });
  const generate = page.getByRole('button', { name: 'Generate' });

  // The recording: a take, saved where a person keeps such things.
  await main.getByRole('button', { name: 'Demo voice', exact: true }).click();
  await script.fill(WORDS);
  await generate.click();
  const clip = join(app.folders.home, 'interview.wav');
  await app.answerDialogs(clip);
  await page.getByRole('region', { name: 'Latest take' }).getByRole('button', { name: 'Save file' }).click();
  await page.getByText(`Saved as ${clip}`).waitFor();

  await page.getByRole('button', { name: /^Change voice/ }).click();
  await page.getByLabel('Choose file').setInputFiles(clip);
  await expect.poll(() => page.getByRole('textbox', { name: 'Transcript' }).inputValue()).toBe(WORDS);
  await page.getByRole('textbox', { name: 'Name' }).fill('Mara Ellison');
  await page.keyboard.press('Enter');
  await expect
    .poll(() => library.getByRole('button', { name: 'Mara Ellison', exact: true }).getAttribute('aria-pressed'))
    .toBe('true');

  await script.fill('And nobody thought it strange.');
  await generate.click();
  await page.getByRole('button', { name: 'Takes', exact: true }).click();
  await library.getByText('And nobody thought it strange.').click();
  await page.getByRole('complementary', { name: 'Takes' }).getByText('Mara Ellison').waitFor();
  await app.quit();
});
