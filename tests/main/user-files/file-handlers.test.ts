/*
 * Exercises the file handlers against a real local HTTP server and a temporary folder, while
 * dialogs and desktop calls are mocks. For a save, a test sets what the server answers and which
 * path the dialog returns, then looks at the folder. The handlers fetch the backend through a
 * function, so a test can swap it while a dialog is open. Other tests cover grants left in the
 * backend's data folder and which targets may be opened or shown.
 */
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readdir, readFile, realpath, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type FileBackend, fileHandlers } from '#main/user-files/file-handlers.ts';
import { UNSCOPED_FILES } from '#main/user-files/scoped-access.ts';
import type { Caller, ShellApp, ShellDesktop, ShellDialogs } from '#shell/port.ts';

const caller = { window: { id: 1 } } as Caller;
const openDialog = vi.fn<ShellDialogs['open']>();
const saveDialog = vi.fn<ShellDialogs['save']>();
const openPath = vi.fn<ShellDesktop['openPath']>(() => Promise.resolve());
const openUrl = vi.fn<ShellDesktop['openUrl']>(() => Promise.resolve());
const showInFolder = vi.fn<ShellDesktop['showInFolder']>(() => Promise.resolve());

let folder: string;
let server: Server;
let answer: RequestListener;
let backend: FileBackend & { connection: { remote: boolean } };
let files: Required<ReturnType<typeof fileHandlers>>;

beforeEach(async () => {
  // Clears the recorded calls only. What a mock was told to return stays, so a test that depends
  // on a dialog's answer sets it itself.
  vi.clearAllMocks();
  // The temporary directory may itself lie behind a link. Resolving it here lets the paths compare
  // equal to those the handlers resolve.
  folder = await realpath(await mkdtemp(join(tmpdir(), 'ondrelle-files-')));
  // Port 0 lets the system pick a free one. The wrapper looks up answer at each request, so tests
  // can assign it after the server has started.
  server = createServer((request, response) => answer(request, response)).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  const { port } = server.address() as AddressInfo;
  backend = {
    baseUrl: `http://127.0.0.1:${port}`,
    requestHeaders: { authorization: 'Bearer session' },
    connection: { remote: false },
  };
  files = fileHandlers({
    shell: {
      app: { path: () => '/home/jane', locale: () => 'de_AT' } as unknown as ShellApp,
      desktop: { openPath, openUrl, showInFolder, microphone: () => 'unknown' },
      dialogs: { open: openDialog, openFiles: vi.fn(), save: saveDialog, ask: () => Promise.resolve(0) },
      scheme: {
        handle: () => {},
        handleSocket: () => {},
        toPage: (url) => url.replace('app://ondrelle', 'https://ondrelle.localhost'),
      },
    },
    // Gives the current value at each call and not the object from the setup, which is what makes
    // a change of backend during a dialog visible.
    backend: () => backend,
    picked: UNSCOPED_FILES,
    wordWorker: '',
  }) as typeof files;
});
afterEach(async () => {
  // Ends connections that a test left open, since close would otherwise wait for them.
  server.closeAllConnections();
  server.close();
  await rm(folder, { recursive: true });
});

describe('saving a file of the backend', () => {
  // The suggested name contains a colon and an ending in capitals: the dialog is expected to get
  // 'my_ take.WAV' with the filter ending 'wav'.
  const save = async (url = '/api/audio/take.wav', more = {}) =>
    await files.saveAudio(caller, { url, suggestedName: 'my: take.WAV', ...more });

  // Four ways to name the same backend file. The first three go through /api, which is cut off
  // before the request; the backend's own address has no such part. All arrive as
  // /audio/take.wav?x=1.
  test.each(['/api', 'app://ondrelle/api', 'https://ondrelle.localhost/api', 'backend'])(
    'asks where, then streams it there: %s',
    async (root) => {
      const seen = vi.fn();
      answer = ({ method, url, headers }, response) => {
        seen(method, url, headers.authorization);
        response.end('sound');
      };
      saveDialog.mockResolvedValue(join(folder, 'chosen.wav'));
      const url = `${root === 'backend' ? backend.baseUrl : root}/audio/take.wav?x=1`;
      expect(await save(url, { method: 'POST' })).toEqual({ canceled: false, path: join(folder, 'chosen.wav') });
      expect(await readFile(join(folder, 'chosen.wav'), 'utf8')).toBe('sound');
      // The session's header is added to the request although the page never passed it.
      expect(seen).toHaveBeenCalledWith('POST', '/audio/take.wav?x=1', 'Bearer session');
      expect(saveDialog).toHaveBeenCalledWith(caller.window, {
        start: '/home/jane/my_ take.WAV',
        filters: [
          { name: 'WAV', extensions: ['wav'] },
          { name: 'Alle Dateien', extensions: ['*'] },
        ],
      });
    },
  );

  // A name gets the ending of the data it will hold. The '.2' of a chapter is no file type, so the
  // ending is appended, while mp3 or flac is replaced. It stays when the other form can be
  // fetched, or when it fits the same data, as m4a does for m4b.
  test.each([
    { typed: 'Chapter 1.2', saved: 'Chapter 1.2.WAV' },
    { typed: 'take.mp3', saved: 'take.WAV' },
    { typed: 'take.MP3', saved: 'take.MP3', hasMp3: true },
    { typed: 'take.flac', saved: 'take.WAV', hasMp3: true },
    { typed: 'take.mp3', suggestedName: 'book.m4b', saved: 'take.m4b' },
    { typed: 'take.m4a', suggestedName: 'book.m4b', saved: 'take.m4a' },
    { typed: 'words.txt', suggestedName: 'words.srt', saved: 'words.txt' },
  ])('what is saved as $typed is what its name says: $saved', async ({ typed, saved, hasMp3, ...more }) => {
    // The server answers with the address it was asked for, so the saved content tells which of
    // the two forms was fetched.
    answer = ({ url }, response) => response.end(url);
    saveDialog.mockResolvedValue(join(folder, typed));
    const otherForm = hasMp3 && { ending: 'mp3', url: '/api/audio/take.mp3' };
    await save('/api/audio/take', { ...(otherForm && { otherForm }), ...more });
    expect(await readdir(folder)).toEqual([saved]);
    expect(await readFile(join(folder, saved), 'utf8')).toBe(saved.endsWith('MP3') ? '/audio/take.mp3' : '/audio/take');
    expect(saveDialog.mock.lastCall![1].filters?.[0]?.name === 'WAV, MP3').toBe(hasMp3 ?? false);
  });

  test('a mended name that a file has already is asked about again', async () => {
    answer = (_, response) => response.end('new');
    await writeFile(join(folder, 'take.WAV'), 'old');
    // The user agreed to take.mp3, but the mended name take.WAV belongs to an existing file.
    // Nobody has agreed to overwrite that one, so a second dialog begins at it, and cancelling
    // there keeps the old content.
    saveDialog.mockResolvedValueOnce(join(folder, 'take.mp3')).mockResolvedValueOnce(null);
    expect(await save()).toEqual({ canceled: true });
    expect(saveDialog.mock.lastCall![1].start).toBe(join(folder, 'take.WAV'));
    expect(await readFile(join(folder, 'take.WAV'), 'utf8')).toBe('old');
  });

  test('a cancelled dialog fetches nothing', async () => {
    answer = vi.fn();
    saveDialog.mockResolvedValue(null);
    expect(await save()).toEqual({ canceled: true });
    // The request starts only after a path is chosen, so a cancelled save costs the backend no
    // work.
    expect(answer).not.toHaveBeenCalled();
  });

  test('a backend chosen while the dialog is open keeps its credentials to itself', async () => {
    answer = vi.fn();
    // Swaps the backend while the dialog is open. The address was checked against the old one, so
    // it has to be checked again afterwards, or the new credentials could go to the old address.
    saveDialog.mockImplementation(() => {
      backend = { ...backend, baseUrl: 'http://127.0.0.1:1', requestHeaders: { authorization: 'Bearer other' } };
      return Promise.resolve(join(folder, 'take.wav'));
    });
    await expect(save()).rejects.toThrow('Native saves must use the active Ondrelle backend');
    expect(answer).not.toHaveBeenCalled();
  });

  // The second row only begins with the page's host name, so the whole host has to match. A path
  // without /api is no valid address here.
  test.each([
    ['http://127.0.0.1:1/api/x', 'Native saves must use the active Ondrelle backend'],
    ['https://ondrelle.localhost.test/api/x', 'Native saves must use the active Ondrelle backend'],
    ['file:///etc/passwd', 'Native saves must use the active Ondrelle backend'],
    ['/audio/x', 'Invalid URL'],
  ])('refuses %s before it asks', async (url, message) => {
    await expect(save(url)).rejects.toThrow(message);
    expect(saveDialog).not.toHaveBeenCalled();
  });

  test("the backend's refusal travels in the message, and nothing is written", async () => {
    answer = (_, response) => response.writeHead(409, 'Busy').end('é'.repeat(20_000));
    saveDialog.mockResolvedValue(join(folder, 'take.wav'));
    // Turns either outcome into text, so an unexpected success would fail the comparisons below.
    const message = await save().then(String, (error: Error) => error.message);
    const [line, rest] = message.split('\nOD_DOWNLOAD_FAILURE:');
    expect(line).toBe('Could not download the file (HTTP 409)');
    // The body is cut at 16,384 characters of the 20,000 sent. Each é takes two bytes in UTF-8, so
    // the limit counts characters and not bytes.
    expect(JSON.parse(rest!)).toEqual({ status: 409, statusText: 'Busy', body: 'é'.repeat(16_384) });
    expect(await readdir(folder)).toEqual([]);
  });

  // A status of 200 is not enough. The first answer lacks the backend's own header; the other two
  // carry it, but are empty or hold JSON where sound is expected.
  test.each([
    ['a sign-in page', 'notes.srt', { 'content-type': 'text/html' }],
    ['nothing', 'take.wav', { 'content-length': '0', 'x-kestrane-backend': '1' }],
    ['a note', 'take.wav', { 'content-type': 'application/json', 'x-kestrane-backend': '1' }],
  ])('%s is not saved as %s', async (_, name, headers) => {
    answer = (_request, response) => response.writeHead(200, headers).end();
    saveDialog.mockResolvedValue(join(folder, name));
    await expect(save()).rejects.toThrow('The answer did not come from the speech backend');
    expect(await readdir(folder)).toEqual([]);
  });

  // The first row announces 1,000,000 bytes and sends 4. The second announces no length, so only
  // the broken connection shows that something is missing.
  test.each([
    ['shorter than announced', { 'content-length': '1000000' }],
    ['cut off', {}],
  ])('a body that is %s leaves the old file', async (_, headers) => {
    answer = (_request, response) => {
      response.writeHead(200, headers).write('half');
      setTimeout(() => response.destroy(), 20);
    };
    await writeFile(join(folder, 'take.wav'), 'old');
    saveDialog.mockResolvedValue(join(folder, 'take.wav'));
    await expect(save()).rejects.toThrow('The connection broke off.');
    expect(await readFile(join(folder, 'take.wav'), 'utf8')).toBe('old');
    // No partial file is left beside the old one either.
    expect(await readdir(folder)).toEqual(['take.wav']);
  });

  test.skipIf(process.platform !== 'linux')('a disk without room leaves the old file', async () => {
    answer = (_, response) => response.end(Buffer.alloc(4_000_000));
    await writeFile(join(folder, 'take.wav'), 'old');
    saveDialog.mockResolvedValue(join(folder, 'take.wav'));
    // The system's limit on the size of a file stands in for the full disk.
    const limitFileSize = (limit: string) =>
      execFileSync('prlimit', ['--pid', String(process.pid), `--fsize=${limit}:`]);
    // Four million bytes are to be written against a limit of one million. The colon at the end of
    // the option changes the soft limit alone, so it can be raised again afterwards.
    limitFileSize('1000000');
    try {
      await expect(save()).rejects.toThrow('EFBIG');
    } finally {
      // The limit applies to the whole test process, so it has to be lifted even when the
      // expectation fails; later writes would break otherwise.
      limitFileSize('unlimited');
    }
    expect(await readFile(join(folder, 'take.wav'), 'utf8')).toBe('old');
    expect(await readdir(folder)).toEqual(['take.wav']);
  });
});

test('saving data of the page', async () => {
  saveDialog.mockResolvedValue(join(folder, 'a.txt'));
  // The bytes 104 and 105 are 'hi'. The suggested name has no ending, so the dialog offers all
  // files only, and the typed a.txt is kept.
  await files.saveData(caller, { suggestedName: 'notes', data: new Uint8Array([104, 105]).buffer });
  expect(await readFile(join(folder, 'a.txt'), 'utf8')).toBe('hi');
  expect(saveDialog.mock.lastCall![1]).toEqual({
    start: '/home/jane/notes',
    filters: [{ name: 'Alle Dateien', extensions: ['*'] }],
  });
});

describe('leave for the backend to use a path', () => {
  let dataFolder: string;
  // A grant is a file named after its token in the backend's data folder. Only its owner may read
  // or write it, since whoever knows the token can use the path.
  const grant = async (token: string) => {
    const file = join(dataFolder, '.path-authorizations', `${token}.json`);
    expect((await stat(file)).mode & 0o777).toBe(0o600);
    return JSON.parse(await readFile(file, 'utf8')) as unknown;
  };
  beforeEach(async () => {
    dataFolder = join(folder, 'data');
    await mkdir(dataFolder);
    // The backend itself names the folder for the grants. Tests change dataFolder or answer to let
    // it name a wrong one or none.
    answer = (_, response) => response.end(JSON.stringify({ app_version: '1', data_dir: dataFolder }));
  });

  test('a media tool that says what it is', async () => {
    const tool = join(folder, 'tool');
    // Writes an executable shell script that prints the text, which is enough to pose as a media
    // tool.
    const says = async (text: string) => {
      await writeFile(tool, `#!/bin/sh\nprintf '${text}'\n`);
      await chmod(tool, 0o755);
    };
    await symlink(tool, join(folder, 'link'));
    openDialog.mockResolvedValue(join(folder, 'link'));
    // String.raw leaves the \n for printf to expand, so the output begins with empty lines that
    // must not hide the version.
    await says(String.raw`\n\nffmpeg version 7.1\n`);
    const given = await files.authorizeMediaTool(caller, 'ffmpeg');
    // The user chose the link, but the grant names the file behind it. Pointing the link elsewhere
    // later does not change what was granted.
    expect(given).toEqual({ authorization: expect.stringMatching(/^[\da-f]{64}$/), path: tool });
    expect(await grant(given!.authorization)).toEqual({ token: given!.authorization, kind: 'ffmpeg', path: tool });

    // The first refusal comes from a tool of the other kind. The second has the right text but may
    // not be executed, and so can't say what it is.
    await says('ffprobe version 7.1');
    await expect(files.authorizeMediaTool(caller, 'ffmpeg')).rejects.toThrow('does not match the media tool');
    await chmod(tool, 0o644);
    await expect(files.authorizeMediaTool(caller, 'ffprobe')).rejects.toThrow('does not match the media tool');
    openDialog.mockResolvedValue(null);
    expect(await files.authorizeMediaTool(caller, 'ffprobe')).toBeNull();
  });

  test('a models folder that can be written, or none for the default', async () => {
    // Neither this folder nor its parent exists yet, so the handler has to create both. It is
    // empty afterwards: trying whether it can be written leaves nothing behind.
    const models = join(folder, 'new', 'models');
    openDialog.mockResolvedValue(models);
    const given = await files.authorizeModelsDirectory(caller);
    expect(await grant(given!.authorization)).toMatchObject({ kind: 'models_dir', path: models });
    expect(await readdir(models)).toEqual([]);
    openDialog.mockClear();
    // Asking for the default needs no path from the user, so a grant is made without a dialog.
    const reset = await files.authorizeModelsDirectory(caller, true);
    expect(await grant(reset!.authorization)).toMatchObject({ path: '' });
    expect(openDialog).not.toHaveBeenCalled();
  });

  test("an engine's own models, on this computer only", async () => {
    const models = join(folder, 'models');
    await mkdir(models);
    openDialog.mockResolvedValue(models);
    const given = await files.chooseEngineModelDirectory(caller, 'mlx-audio');
    // The scope names the engine, which ties the grant to that engine's search for models.
    expect(await grant(given!.authorization)).toMatchObject({ scope: 'local-model-discover:mlx-audio' });
  });

  test('nothing of this computer for a remote backend, also when it is connected while the user chooses', async () => {
    // This folder is never created, so its absence at the end proves that no grant was written.
    dataFolder = join(folder, 'named by the remote backend');
    const choices = [
      () => files.authorizeMediaTool(caller, 'ffmpeg'),
      () => files.authorizeModelsDirectory(caller),
      () => files.chooseEngineModelDirectory(caller, 'dedirarur'),
    ];
    // The backend turns remote while the dialog is open, so a check made only before the dialog
    // would let the path through.
    openDialog.mockImplementation(() => {
      backend = { ...backend, connection: { remote: true } };
      return Promise.resolve(folder);
    });
    for (const choose of choices) {
      // The dialog before has left the backend remote, so each round has to begin with a local one
      // again.
      backend = { ...backend, connection: { remote: false } };
      await expect(choose).rejects.toThrow('requires a local backend');
    }
    openDialog.mockClear();
    // The backend is now remote from the start, and the refusal has to come before any dialog. The
    // reset is added here because it opens none that could switch the backend.
    for (const choose of [...choices, () => files.authorizeModelsDirectory(caller, true)]) {
      await expect(choose).rejects.toThrow('requires a local backend');
    }
    expect(openDialog).not.toHaveBeenCalled();
    expect(existsSync(dataFolder)).toBe(false);
  });

  test('a backend that does not say where its data is', async () => {
    openDialog.mockResolvedValue(folder);
    // A relative folder would depend on the working directory of this process, so it counts as not
    // advertised.
    dataFolder = 'relative';
    await expect(files.authorizeModelsDirectory(caller)).rejects.toThrow('did not advertise its data directory');
    answer = (_, response) => response.writeHead(503).end();
    await expect(files.authorizeModelsDirectory(caller)).rejects.toThrow('Backend unavailable');
  });
});

describe('opening and showing', () => {
  test('web, mail and files of this computer go to the system', async () => {
    await files.openExternal(caller, 'https://example.test');
    await files.openExternal(caller, 'mailto:a@example.test');
    // The web address comes out in its normal form with a slash at the end, so it was parsed and
    // not passed on as typed.
    expect(openUrl.mock.calls).toEqual([['https://example.test/'], ['mailto:a@example.test']]);
    await files.openExternal(caller, '/tmp/a b.wav');
    // The %20 is decoded, so both spellings open the same path.
    await files.openExternal(caller, 'file:///tmp/a%20b.wav');
    expect(openPath.mock.calls).toEqual([['/tmp/a b.wav'], ['/tmp/a b.wav']]);
    openPath.mockRejectedValueOnce(new Error('No program for this'));
    await expect(files.openExternal(caller, '/tmp/x')).rejects.toThrow('No program for this');
  });

  // Another computer can be named as the host of a file URL, or by a path that begins with two
  // slashes while the host is empty. Both forms are refused, as is the plain path with two
  // slashes.
  test.each([
    ['ftp://example.test/x', 'Refusing to open ftp: URLs'],
    ['javascript:alert(1)', 'Refusing to open javascript: URLs'],
    ['file://server/share/run.exe', 'Refusing to open files of another computer'],
    ['file:////server/share/run.exe', 'Refusing to open files of another computer'],
    ['//server/share/run.exe', 'Refusing to open files of another computer'],
    [String.raw`\\server\share\run.exe`, 'Invalid URL'],
  ])('refuses %s', async (target, message) => {
    // The async wrapper turns an error thrown at once into a rejection, so the expectation holds
    // either way.
    await expect(async () => files.openExternal(caller, target)).rejects.toThrow(message);
    expect(openPath).not.toHaveBeenCalled();
    expect(openUrl).not.toHaveBeenCalled();
  });

  test('only what is there is shown, by its absolute path', async () => {
    await files.revealPath(caller, folder);
    await expect(files.revealPath(caller, join(folder, 'moved.wav'))).rejects.toThrow('is no longer there');
    await expect(files.revealPath(caller, 'tmp/x')).rejects.toThrow('revealPath needs an absolute path');
    // The missing file and the relative path were refused before the system was asked, so only the
    // first call is recorded.
    expect(showInFolder.mock.calls).toEqual([[folder]]);
    showInFolder.mockRejectedValueOnce(new Error('No program for folders'));
    await expect(files.revealPath(caller, folder)).rejects.toThrow('No program for folders');
  });
});
