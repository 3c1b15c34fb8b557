/*
 * Checks how a finished take is saved, with the app's bridge and without it. With the bridge, the
 * button sends a request holding the chosen format and, as otherForm, the alternative; the format
 * picked from the menu becomes the default for the next save. The path that comes back is used to
 * show the file. Without a bridge the take is downloaded through a link.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import type { SaveAudioRequest } from '#bridge/table.ts';
import type { SaveResult } from '#shared/wire/files.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * The ending is in capitals on purpose: a WAV keeps the name as given, while an MP3 swaps the
 * ending and becomes Take 1.mp3.
 */
const show = () =>
  render(
    <>
      <SaveAudioButton url="/api/audio/a.wav" mp3Url="/api/audio/a.mp3" suggestedName="Take 1.WAV" />
      <Toaster />
    </>,
  );
const button = page.getByRole('button', { name: 'Save file' });

test('a take is saved in either format, beginning with the last one, and shown where it went', async () => {
  answerRequests({ 'POST /export/record': { body: {} } });
  const asked: SaveAudioRequest[] = [];
  const saveAudio = (request: SaveAudioRequest): Promise<SaveResult> => {
    asked.push(request);
    return Promise.resolve({ canceled: false, path: `/home/ada/${request.suggestedName}` });
  };
  // Showing the file fails here, so the test can also see that the reason reaches the user.
  const revealPath = vi.fn(() => Promise.reject(new Error('No file manager')));
  bridgeDouble({ files: { saveAudio, revealPath } });
  const asMp3 = {
    url: '/api/audio/a.mp3',
    suggestedName: 'Take 1.mp3',
    otherForm: { ending: 'wav', url: '/api/audio/a.wav' },
  };
  await show();
  await button.click();
  await page.getByRole('button', { name: 'Choose file format' }).click();
  await page.getByRole('menuitem', { name: 'Save as MP3' }).click();
  await expect
    .poll(() => asked)
    .toEqual([
      { url: '/api/audio/a.wav', suggestedName: 'Take 1.WAV', otherForm: { ending: 'mp3', url: '/api/audio/a.mp3' } },
      asMp3,
    ]);
  // No menu this time: the third request must equal the second, because MP3 was the last format
  // chosen.
  await button.click();
  await expect.poll(() => asked[2]).toEqual(asMp3);
  await page.getByRole('button', { name: 'Show file' }).first().click();
  expect(revealPath).toHaveBeenCalledWith('/home/ada/Take 1.mp3');
  await expect.element(page.getByText(/No file manager/).first()).toBeVisible();
});

test('in a browser a take is downloaded', async () => {
  const followed = vi.fn((event: Event) => event.preventDefault());
  // A regular function is needed, as this has to be the link that was clicked. Nothing is really
  // downloaded; the path and the file name are kept as the type of an event.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    followed(new Event(`${new URL(this.href).pathname} as ${this.download}`, { cancelable: true }));
  });
  await show();
  await page.getByRole('button', { name: 'Choose file format' }).click();
  // The format is picked outright, so the result does not depend on the one used last.
  await page.getByRole('menuitem', { name: 'Save as WAV' }).click();
  expect(followed.mock.lastCall![0].type).toBe('/api/audio/a.wav as Take 1.WAV');
  click.mockRestore();
});
