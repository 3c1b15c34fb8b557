/*
 * Makes a book of four chapters, kills the application after the second and lets a new run on the
 * same folders finish it. The first run is slowed down so that the kill falls between chapters
 * being done and the book being ready; the second runs at the usual pace. At the end the saved
 * file is read with ffprobe, which has to be installed.
 */
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const env = { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) };

const TITLES = ['The pier', 'The lamp', 'The fog', 'The boat'];
/**
 * Twelve times a sentence of 36 characters makes 432 per chapter, about 2.6 seconds at the 0.006
 * per character of the slow run. The last line of a chapter is for Ben, so the book needs a second
 * voice.
 */
const manuscript = TITLES.map(
  (title, at) => `# ${title}\n${'The harbour lay still that morning. '.repeat(12)}\n[voice:Ben] Who is there, ${at}?`,
).join('\n\n');

async function openBook(app: App) {
  const page = await app.page();
  await page.evaluate(() => void (location.hash = '/audiobook'));
  await page.getByRole('textbox', { name: 'Script' }).waitFor();
  return page;
}

test('a book survives the application being killed half-way, and is finished, played and saved after the restart', async () => {
  // Slow enough to be killed half-way.
  const slow = { ...env, KESTRANE_SPEECH_CONTROL: speechControl({ secondsPerCharacter: 0.006 }) };
  const first = await startApp({ env: slow });
  const page = await openBook(first);
  await page.getByRole('textbox', { name: 'Title' }).fill('Harbour');
  await page.getByRole('textbox', { name: 'Script' }).fill(manuscript);
  await page.getByRole('option', { name: 'Demo voice' }).click();
  await page.getByText('Ben', { exact: true }).click();
  await page.getByRole('listbox', { name: 'Cast: Ben' }).getByRole('option', { name: 'Demo voice' }).click();
  await page.getByRole('button', { name: 'Create audiobook' }).click();
  // nth counts from 0, so this waits for the second finished chapter. A third may be done by the
  // time the kill takes effect, which is why 2 and 3 are both accepted after the restart.
  await page.locator('[data-status=done]').nth(1).waitFor();
  // SIGKILL leaves no time to save anything, so whatever the next run finds was written while the
  // work went on.
  first.host.kill('SIGKILL');
  await first.ended;
  // The next run uses the same folders, so the old one has to be gone first.
  await first.gone();

  const app = await startApp({ env, after: first });
  const again = await openBook(app);
  expect(await again.getByRole('textbox', { name: 'Script' }).inputValue()).toBe(manuscript);
  await again.getByText(/^[23] of 4 chapters done$/).waitFor();
  await again.getByRole('button', { name: 'Resume' }).click();
  const ready = again.getByRole('region', { name: 'Ready' });
  await ready.getByText(/^Chapters reused from before: [23]$/).waitFor();

  await ready.getByRole('button', { name: 'Play' }).click();
  // A position of at least one second shows that the sound really moves on and has not just been
  // loaded.
  await ready.getByText(/^0:0[1-9] \//).waitFor();
  const file = join(app.folders.home, 'Harbour.m4b');
  // The answer is laid ready before the click that opens the dialog.
  await app.answerDialogs(file);
  await ready.getByRole('button', { name: 'Save file' }).click();
  const probe = () =>
    promisify(execFile)('ffprobe', ['-v', 'error', '-show_chapters', '-show_format', '-of', 'json', file]);
  // The file may be missing or incomplete at first. ffprobe then fails, the result is null, and
  // the poll tries again.
  await expect
    .poll(() =>
      probe().then(
        ({ stdout }) => JSON.parse(stdout) as unknown,
        () => null,
      ),
    )
    .toMatchObject({
      chapters: TITLES.map((title) => ({ tags: { title } })),
      format: { tags: { title: 'Harbour' } },
    });
});
