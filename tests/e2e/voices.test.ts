/*
 * Makes voices from recordings and checks that they last. The first test saves a take, uses it as
 * the recording for a new voice, quits before the voice is saved and finishes it in the next app.
 * The second cuts a voice out of a film by keyboard, records a statement, locks the voice, exports
 * it, deletes it and imports it again; a take from before and one from after must then sound the
 * same. `partsOf` collects the locators, which belong to one page and have to be made anew after a
 * restart.
 */
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { savedAs } from '#tests/support/recording.ts';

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
  // The path is set before the save dialog opens; the same is done again below, where the dialog
  // asks for a recording.
  await app.answerDialogs(clip);
  await page.getByRole('region', { name: 'Latest take' }).getByRole('button', { name: 'Save file' }).click();
  await page.getByText(`Saved as ${clip}`).waitFor();

  await page.getByRole('button', { name: /^Change voice/ }).click();
  await app.answerDialogs(clip);
  await page.getByRole('button', { name: /^Drop a recording/ }).click();
  // The recording is a take of these very words, so the transcript that the app fills in can be
  // compared exactly.
  await expect.poll(() => page.getByRole('textbox', { name: 'Transcript' }).inputValue()).toBe(WORDS);
  // The name is typed but not confirmed, so the quit meets a voice that is still a draft.
  await name.fill('Mara Ellison');
  await app.quit();
  // With the file gone, the draft can go on only from what the app has kept itself.
  await rm(clip);
  app = await startApp({ env, after: app });
  // The parentheses are needed, since a statement that starts with a brace would be read as a
  // block. Without this line the locators would still point to the page of the app that has quit.
  ({ page, main, library, script, generate, name } = partsOf(await app.page()));
  await expect.poll(() => name.inputValue()).toBe('Mara Ellison');
  await name.press('Enter');
  // `aria-pressed` shows that the new voice was not just saved but also chosen, which the next
  // take relies on.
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

test('by keyboard alone a film gives a voice that is owned, locked, kept in a file, deleted and brought back as it was', async () => {
  const app = await startApp({ env });
  const { page, library, name } = partsOf(await app.page());
  const clip = await fetch(`http://127.0.0.1:${app.port}/profiles/demo0001/audio`);
  const film = join(app.folders.home, 'talk.mp4');
  // The test picture has no end of its own, so `-shortest` stops the film where the sound stops.
  const picture = ['-f', 'lavfi', '-i', 'testsrc=s=64x64', '-shortest'];
  await writeFile(film, await (await savedAs('talk.mp4', await clip.bytes(), ...picture)).bytes());
  // Somebody reads aloud at the microphone.
  await page.evaluate(() => {
    // Takes the place of the real microphone in this document only, so a reload would undo it.
    navigator.mediaDevices.getUserMedia = async () => {
      const room = new AudioContext();
      const voice = room.createBufferSource();
      voice.buffer = await room.decodeAudioData(await (await fetch('/api/profiles/demo0001/audio')).arrayBuffer());
      // Looped, so that the sound doesn't run out before the recording is stopped.
      voice.loop = true;
      const microphone = room.createMediaStreamDestination();
      voice.connect(microphone);
      voice.start();
      return microphone.stream;
    };
  });
  // Presses Enter on the focused button instead of clicking. `exact` counts for names given as
  // text and is ignored for patterns.
  const press = async (button: string | RegExp, within: Page | Locator = page) => {
    await within.getByRole('button', { name: button, exact: true }).press('Enter');
  };

  await page.getByLabel('Choose file').setInputFiles(film);
  // Moves the end of the cut by one step; the Enter that follows goes to whatever has the focus
  // then.
  await page.getByRole('slider', { name: 'End' }).press('ArrowLeft');
  await page.keyboard.press('Enter');
  await name.fill('Mara Ellison');
  await name.press('Enter');
  await press('Edit voice', library.getByRole('group', { name: 'Mara Ellison' }));
  const editor = page.getByRole('complementary', { name: 'Edit voice' });
  await press('This is my voice', editor);
  await press('Record statement', editor);
  // Gives the statement two seconds of sound before it is stopped.
  await page.waitForTimeout(2000);
  await press(/^Stop recording/, editor);
  await editor.getByRole('button', { name: 'Revoke' }).waitFor();
  // Makes the first of the two takes that are compared at the end.
  await press('Hear it', editor);
  await press('Lock voice', editor);
  await editor.getByRole('button', { name: 'Unlock' }).waitFor();

  const bundle = join(app.folders.home, 'Mara Ellison.kssvoice');
  await app.answerDialogs(bundle);
  // The section's heading and the button inside it have the same words, so the heading is opened
  // first by its `summary` element.
  await editor.locator('summary', { hasText: 'Export voice bundle' }).press('Enter');
  await press('Export voice bundle', editor);
  await page.getByText('Voice bundle saved').waitFor();
  await press('Delete', editor);
  await press('Delete', editor.getByRole('group', { name: /^Delete/ }));
  await editor.waitFor({ state: 'detached' });
  const voice = library.getByRole('button', { name: 'Mara Ellison', exact: true });
  // The voice must be gone from the library before the import, or the one found afterwards could
  // be the old one.
  await expect.poll(() => voice.count()).toBe(0);

  // Changing the hash moves to another place without loading the document again.
  await page.evaluate(() => (location.hash = '#/gallery'));
  await page.getByRole('button', { name: 'Imports' }).press('Enter');
  await page.locator('input[accept*=kssvoice]').setInputFiles(bundle);
  await page.getByText('“Mara Ellison” imported').waitFor();
  await page.evaluate(() => (location.hash = '#/personas'));
  await press('Edit voice', page.getByRole('group', { name: 'Mara Ellison' }));
  await press('Hear it', editor);
  await editor.getByRole('button', { name: /^Lock/ }).waitFor();
  const takes = (await (await fetch(`http://127.0.0.1:${app.port}/history`)).json()) as { audio_path: string }[];
  // Read as newest first, though the comparison gives the same result in either order.
  const [after, before] = await Promise.all(
    takes.map(async ({ audio_path }) => {
      // Bytes 44 up to 99,999 are compared, at most 99,956 of them; differences before or after
      // that stretch don't count.
      const sound = await (await fetch(`http://127.0.0.1:${app.port}/audio/${audio_path}`)).bytes();
      return Buffer.from(sound.slice(44, 100_000)).toString('base64');
    }),
  );
  // Compared beforehand, so that a failure reports a plain false and not two texts of up to
  // 133,276 characters.
  expect(after === before).toBe(true);
  await app.quit();
});
