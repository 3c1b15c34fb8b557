/*
 * Turns a pasted text into an audiobook through the real window, with the built speech service as
 * the backend. The text goes from casting to generating to saving, and ffprobe then reads the
 * chapters from the saved file. It has to be installed for this test.
 */
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('a pasted dialogue is cast, spoken and saved as one file with its chapters', async () => {
  const app = await startApp({ env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) } });
  const page = await app.page();
  await page.evaluate(() => void (location.hash = '#/stories'));
  await page.getByRole('button', { name: 'Paste a text' }).click();
  // The lines with # give the chapter titles. One speaker is named before a colon, the other after
  // a quotation.
  await page
    .getByRole('textbox', { name: 'Paste a text' })
    .fill('# The lamp\nIda: Who trimmed the wick?\n\n# The fog\n"Leave it," said Henning.');
  await page.getByRole('button', { name: 'Cast voices' }).click();
  await page.getByRole('button', { name: 'Generate story' }).click();
  const save = page.getByRole('button', { name: 'Save file' });
  await save.waitFor({ timeout: 60_000 });

  const file = join(app.folders.home, 'lamp.m4b');
  await app.answerDialogs(file);
  await save.click();
  const probe = () => promisify(execFile)('ffprobe', ['-v', 'error', '-show_chapters', '-of', 'json', file]);
  const titles = async () => {
    const { chapters } = JSON.parse((await probe()).stdout) as { chapters: { tags: { title: string } }[] };
    return chapters.map(({ tags }) => tags.title);
  };
  // Until the file is completely written ffprobe may fail, which counts as no chapters yet, so the
  // poll goes on.
  await expect.poll(() => titles().catch(() => [])).toEqual(['The lamp', 'The fog']);
});
