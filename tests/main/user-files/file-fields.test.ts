/*
 * Checks what the dialog of a file field is asked to show: filters made from the field's accept
 * list, and the folder it begins in. The dialog is a mock, so the options passed to it are the
 * result.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fileFieldAnswer } from '#main/user-files/file-fields.ts';
import type { ShellApp, ShellDialogs, ShellWindow } from '#shell/port.ts';

const window = { id: 1 } as ShellWindow;
/**
 * Both tests share this folder, and the second one removes it when it has finished.
 */
const folder = mkdtempSync(join(tmpdir(), 'ondrelle-fields-'));
const home = join(folder, 'home');
const openFiles = vi.fn<ShellDialogs['openFiles']>();
/** As after each start. */
const answer = () =>
  fileFieldAnswer({
    app: { path: (kind: string) => (kind === 'home' ? home : folder), locale: () => 'de_AT' } as unknown as ShellApp,
    dialogs: { openFiles } as unknown as ShellDialogs,
  });

// Endings are trimmed and put in lower case, so ',.MKV, .srt' gives mkv and srt. A media type can
// stand for several endings, as image/jpeg does for jpeg and jpg.
test.each([
  ['video/*,.MKV, .srt', ['mp4', 'mkv', 'srt']],
  ['image/png,image/jpeg', ['png', 'jpeg', 'jpg']],
  ['.odproject,application/zip', ['odproject', 'zip']],
])('the dialog for "%s" shows what fits, and everything else on request', async (accept, endings) => {
  openFiles.mockResolvedValue([]);
  await answer()(window, { label: 'Datei wählen', accept, multiple: false });
  const { title, filters } = openFiles.mock.lastCall![1];
  expect(title).toBe('Datei wählen');
  expect(filters).toEqual([
    { name: 'Unterstützte Dateien', extensions: expect.arrayContaining(endings) },
    { name: 'Alle Dateien', extensions: ['*'] },
  ]);
});

test('the next dialog begins where the last file lay, also after a restart, while that folder is there', async () => {
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const films = join(folder, 'films');
  mkdirSync(films);
  // Each call builds a new handler, so the remembered folder has to come from disk.
  const start = async () => {
    await answer()(window, { label: '', accept: '', multiple: true });
    return openFiles.mock.lastCall![1].start;
  };
  openFiles.mockResolvedValue([join(films, 'a.mp4'), join(films, 'b.mp4')]);
  expect(await start()).toBe(`${home}/`);
  // The folder may be stored only after the answer is given, hence the repeated tries.
  await vi.waitFor(async () => expect(await start()).toBe(`${films}/`));
  rmSync(films, { recursive: true });
  expect(await start()).toBe(`${home}/`);
});
