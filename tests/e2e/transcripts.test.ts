import { join } from 'node:path';
import { writeFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { makeFilm } from '#tests/support/film.ts';
import { savedAs } from '#tests/support/recording.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('an interview becomes a text with two speakers and times, though its page was left meanwhile', async () => {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: '{}',
    },
  });
  const page = await app.page();
  const open = (name: string) => page.getByRole('link', { name, exact: true }).first().click();
  await open('Transcriptions');
  await page.getByRole('radio', { name: 'Accurate' }).click();
  await page.getByRole('switch', { name: 'Tell speakers apart' }).click();

  const post = (path: string, body: Record<string, unknown> | FormData) =>
    fetch(`http://127.0.0.1:${app.port}${path}`, { method: 'POST', body: body as FormData });
  const { film } = await makeFilm({ post }, [
    ['Ada', 'What do you look at first?'],
    ['Bruno', 'The flags tell me the wind.'],
  ]);
  const interview = join(app.folders.home, 'interview.mp3');
  await writeFile(interview, await (await savedAs('interview.mp3', await film.bytes(), '-vn')).bytes());

  await page.locator('main input[type=file]').first().setInputFiles(interview);
  await page.getByText('Transcribing…').waitFor();
  await open('Workflows');
  await page.getByRole('button', { name: 'Open', exact: true }).click();

  const transcript = page.getByRole('article');
  await transcript.getByText('What do you look at first? The flags tell me the wind.').waitFor();
  await transcript.getByRole('button', { name: 'Lines with times' }).click();
  const lines = transcript.getByRole('listitem');
  await expect.poll(() => lines.allTextContents()).toHaveLength(2);
  const [first, second] = await lines.allTextContents();
  expect(first).toMatch(/^Speaker 1\d\.\ds – \d\.\dsWhat do you look at first\?$/);
  expect(second).toMatch(/^Speaker 2\d\.\ds – \d\.\dsThe flags tell me the wind\.$/);
  await app.quit();
});
