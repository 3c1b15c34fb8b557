import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'We kept the lamp burning through the whole of that winter.';

const env = { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) };

const partsOf = (page: Page) => ({
  page,
  main: page.getByRole('main'),
  library: page.getByRole('complementary', { name: 'Voice', exact: true }),
  script: page.getByRole('textbox', { name: 'Script' }),
  generate: page.getByRole('button', { name: 'Generate' }),
  name: page.getByRole('textbox', { name: 'Name' }),
});

test('a recording becomes a saved voice that speaks the next take, also when a quit comes between', async () => {
  let app = await startApp({ env });
  let { page, main, library, script, generate, name } = partsOf(await app.page());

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
  await name.fill('Mara Ellison');
  await app.quit();
  await rm(clip);
  app = await startApp({ env, after: app });
  ({ page, main, library, script, generate, name } = partsOf(await app.page()));
  await expect.poll(() => name.inputValue()).toBe('Mara Ellison');
  await name.press('Enter');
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
