/*
 * Tests saving from the page. An export goes through the host's save dialog and is then noted with
 * the backend, while a file made in the page is handed to the host as bytes or, without a bridge,
 * downloaded by the browser. The host is replaced by a bridge double that each test sets up anew,
 * and stubbed globals are removed after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import { saveExport, saveLocalFile } from '#page/lib/files/save.ts';
import { encodeDownloadFailure } from '#shared/utils/download-failure.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { SaveResult } from '#shared/wire/files.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const answerSave = (saveAudio: () => Promise<SaveResult>) => bridgeDouble({ files: { saveAudio } });

test('a saved file is noted, a cancelled one is not, and a failed note keeps the file saved', async () => {
  const notes: unknown[] = [];
  // Requests go out although the double's backend is still starting: the note's failure must not matter.
  answerRequests({
    'POST /export/record': async (request) => {
      notes.push(await request.json());
      // The note is refused on purpose: the save must still report success and leave a single
      // warning on the console.
      return { status: 500, body: { detail: 'No room' } };
    },
  });
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { bridge } = answerSave(() => Promise.resolve({ canceled: false, path: 'C:\\Takes\\one.MP3' }));
  // The same bridge is stubbed again without a backend; its file functions still serve the save.
  vi.stubGlobal('ondrelle', { ...bridge, backend: undefined });
  expect(await saveExport('/api/audio/a.wav', 'a.wav')).toEqual({ canceled: false, path: 'C:\\Takes\\one.MP3' });
  // The note takes its name from the path the user chose, "one.MP3", not from the suggested
  // "a.wav". The name must be split off at backslashes too.
  expect(notes).toEqual([{ filename: 'one.MP3', destination_path: 'C:\\Takes\\one.MP3', mode: 'audio' }]);
  expect(warned).toHaveBeenCalledOnce();
  warned.mockRestore();

  answerSave(() => Promise.resolve({ canceled: true }));
  expect(await saveExport('/api/audio/a.wav', 'a.wav')).toEqual({ canceled: true });
  // Still the one note from before, so cancelling sent none.
  expect(notes).toHaveLength(1);
});

test('a failed save reads as the same failure of a direct request, or as the host’s own words', async () => {
  const body = JSON.stringify({ detail: 'The take is gone' });
  // An encoded download failure is rebuilt with its status and detail. 600 is no status that a
  // response can have, so that row ends as a plain error. Electron's prefix and the error's type
  // are stripped from the third message, and system codes give way to translated advice.
  const failures: [message: string, error: object][] = [
    [encodeDownloadFailure({ status: 409, statusText: '', body }), { status: 409, detail: 'The take is gone' }],
    [encodeDownloadFailure({ status: 600, statusText: '', body }), { name: 'Error' }],
    ["Error invoking remote method 'files:saveAudio': TypeError: Disk full", { message: 'Disk full' }],
    ["ENOENT: no such file or directory, open '/gone/a.wav'", { message: tr('clone.save_folder_gone') }],
    ['ENOSPC: no space left on device, write', { message: tr('clone.save_disk_full') }],
  ];
  for (const [message, error] of failures) {
    answerSave(() => Promise.reject(new Error(message)));
    await expect(saveExport('/api/audio/a.wav', 'a.wav')).rejects.toMatchObject(error);
  }
  // A known failure must keep its kind, as the page's wording depends on it.
  answerSave(() => Promise.reject(new KnownFailure('The connection broke off.', { kind: 'connection_lost' })));
  await expect(saveExport('/api/audio/a.wav', 'a.wav')).rejects.toMatchObject({ known: { kind: 'connection_lost' } });
});

test('the page’s own files go to the host, or to the browser’s downloads', async () => {
  const saveData = vi.fn(() => Promise.resolve({ canceled: true as const }));
  bridgeDouble({ files: { saveData } });
  expect(await saveLocalFile(new Blob(['abc']), 'a.txt')).toEqual({ canceled: true });
  // The host receives the blob's content as a bare buffer, not the blob itself.
  expect(saveData).toHaveBeenCalledWith({ data: new TextEncoder().encode('abc').buffer, suggestedName: 'a.txt' });
  // With the bridge gone, the same call has to fall back to the browser.
  vi.unstubAllGlobals();

  const clicked: string[] = [];
  // A `function` is needed here, since `this` is the anchor being clicked. Replacing the click
  // also keeps a real download from starting.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    clicked.push(this.download);
  });
  expect(await saveLocalFile(new Blob(['abc']), 'a.txt')).toEqual({ canceled: false });
  expect(clicked).toEqual(['a.txt']);
  // The prototype is shared by the whole page, and the hook above only restores stubbed globals.
  click.mockRestore();
});
