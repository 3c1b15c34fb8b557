/*
 * Goes through the tools page by page controls: a recording and a dropped film are converted to
 * another voice, the film is saved and examined, two voices are compared and a sound is made from
 * a description. `openTools` starts the app and hands out the finders that both tests use. In the
 * first test each step feeds a later one: the spoken sentence becomes the microphone's sound, and
 * the saved film is what the file check reads.
 */
import { mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp, type AppOptions } from '#tests/support/app.ts';
import { makeFilm } from '#tests/support/film.ts';
import { fakeMicrophone } from '#tests/support/microphone.ts';
import { formOf } from '#tests/support/speech.ts';
import { speechControl } from '#tests/support/speech-control.ts';

async function openTools(options?: AppOptions) {
  const app = await startApp(options);
  const page = await app.page();
  await page.getByRole('link', { name: 'Tools', exact: true }).click();
  return {
    app,
    page,
    // The whole name must match here, while `tool` accepts a part of the name but looks only
    // inside the "Tools" panel.
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    tool: (name: string) => page.getByRole('complementary', { name: 'Tools' }).getByRole('button', { name }),
  };
}

test('what was recorded or dropped is heard in another voice, and a saved film can be looked into', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-microphone-'));
  const microphone = await fakeMicrophone(folder);
  const { app, page, button, tool } = await openTools({
    env: { ...microphone.env, KESTRANE_SPEECH_CONTROL: speechControl() },
  });
  // The cast has no effect at run time. No content type is set, because `fetch` writes the one for
  // a form itself, together with its boundary.
  const post = (path: string, body: Record<string, unknown> | FormData) =>
    fetch(`http://127.0.0.1:${app.port}${path}`, { method: 'POST', body: body as FormData });

  const text = 'Turn left at the old mill.';
  const said = await post('/generate', formOf({ text, preset_voice: 'Henry' }));
  // The number that comes back is taken as a length in seconds: with 2.5 the test would record for
  // 2500 ms before it stops.
  const seconds = await microphone.play([await said.bytes()], 0.3);
  await tool('Convert').click();
  await button('Record').click();
  // The wait for the length of the speech starts once sound arrives, so a slow start of the
  // recording doesn't cut off its end.
  await page.getByText('Sound is coming in').waitFor();
  await page.waitForTimeout(seconds * 1000);
  await page.getByRole('button', { name: 'Stop recording' }).click();
  await page.getByRole('option', { name: 'Demo voice' }).click();
  // More than one button can bear this name, as the tool itself is called so too; the last in the
  // document is the one that starts the work.
  await button('Convert').last().click();
  await page.getByText(`Heard: ${text}`).waitFor();

  const { film } = await makeFilm({ post }, [['Ada', 'Nobody has heard these words before.']]);
  // Arguments for the page are serialised, so the film crosses over as base64 text and is turned
  // back into bytes there, one for each character that `atob` gives.
  const bytes = Buffer.from(await film.arrayBuffer()).toString('base64');
  // A `DataTransfer` can't leave the page. The handle keeps it there and lets the drop event below
  // carry it.
  const dropped = await page.evaluateHandle((sound) => {
    const transfer = new DataTransfer();
    const content = Uint8Array.from(atob(sound), (letter) => letter.charCodeAt(0));
    transfer.items.add(new File([content], 'film.mp4', { type: 'video/mp4' }));
    return transfer;
  }, bytes);
  const source = page.getByRole('region', { name: 'Recording' }).getByRole('button').first();
  await source.dispatchEvent('drop', { dataTransfer: dropped });
  await source.getByText('film.mp4').waitFor();
  await button('Convert').last().click();
  await page.getByRole('group', { name: 'Video with the new voice' }).waitFor();
  const saved = join(app.folders.home, 'other-voice.mp4');
  // The answer is laid down before the click that opens the dialog.
  await app.answerDialogs(saved);
  await button('Save file').click();
  // Until the file exists `stat` fails and counts as size 0, so polling goes on instead of ending
  // the test.
  await expect
    .poll(() =>
      stat(saved).then(
        ({ size }) => size,
        () => 0,
      ),
    )
    .toBeGreaterThan(10_000);

  await tool('File check').click();
  await page.getByRole('textbox').fill(saved);
  await button('Check file').click();
  // The check read the film from its saved path, so an AAC track in its result shows that the file
  // was written with sound.
  await page.getByText('"codec_name": "aac"').waitFor();

  await app.quit();
  await rm(folder, { recursive: true });
});

test('two voices are compared, and a sound is made of its description', async () => {
  const { app, page, button, tool } = await openTools();
  await tool('Compare voices').click();
  await page.getByRole('textbox', { name: 'Test sentence' }).fill('Good evening.');
  await page.getByRole('region', { name: 'Voice A' }).getByRole('option', { name: 'Demo voice' }).click();
  await page.getByRole('region', { name: 'Voice B' }).getByRole('option', { name: 'Elder' }).click();
  await button('Compare').click();
  // Accepts a length of one to nine seconds, such as "0:00 / 0:03"; an empty sound with "0:00 /
  // 0:00" doesn't pass.
  await page
    .getByRole('region', { name: 'Voice B' })
    .getByText(/0:00 \/ 0:0[1-9]/)
    .waitFor();

  await tool('Sound effects').click();
  await page.getByRole('textbox').fill('Footsteps on gravel');
  await button('Generate').click();
  await page.getByRole('region', { name: 'Sound effect', exact: true }).getByText('0:00 / 0:10').waitFor();
  await app.quit();
});
