/*
 * Runs `WatchFolders` against real files, a real HTTP server and the bridge program built from
 * source, to check what is listed, what is uploaded and when access ends. `watch` sets up one
 * folder, one server and one fake page, picks the folder and returns short calls that already
 * carry the caller and the token. `uploads` collects what the server received, so tests can judge
 * both the content and the number of requests.
 */
import { closeSync, mkdtempSync, openSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { build } from 'vite';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { WatchFolders } from '#main/watch-folders/watch-folders.ts';
import type { WatchEntry } from '#shared/wire/desktop.ts';
import { Listeners } from '#shell/listeners.ts';
import type { Caller } from '#shell/port.ts';

const root = mkdtempSync(join(tmpdir(), 'watch-'));
const program = join(root, 'bridge/program.mjs');
afterAll(() => rmSync(root, { recursive: true }));
// The bridge is started as a program of its own with Node, so it has to be built first.
// `noExternal` bundles its packages, as none can be resolved from the temporary folder.
beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: true,
      outDir: join(root, 'bridge'),
      rolldownOptions: { input: 'src/main/desktop-bridge/index.ts', output: { entryFileNames: 'program.mjs' } },
    },
  });
});

/** A watch of a folder with one film in it, and a backend that notes what arrives. */
async function watch({ status = 200 } = {}) {
  const folder = mkdtempSync(join(root, 'films-'));
  // The quotation marks in the name matter later, when it has to be escaped in the header of the
  // upload.
  writeFileSync(join(folder, 'new "film".mp4'), 'moving pictures');
  const uploads: { authorization: string | undefined; body: string }[] = [];
  const server = createServer((request, response) => {
    const { authorization } = request.headers;
    void text(request).then((body) => {
      // The upload is noted before the answer is sent, so it is in `uploads` by the time `enqueue`
      // settles.
      uploads.push({ authorization, body });
      response.writeHead(request.url === '/batch/enqueue' ? status : 404).end();
    });
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  const reloaded = new Listeners<[{ url: string }]>();
  // The listener for navigation is registered with `reloaded`, which lets `reload` act as a page
  // that was loaded again.
  const page = { destroyed: () => false, onGone: () => () => {}, onNavigated: reloaded.add.bind(reloaded) };
  const caller = { window: { destroyed: () => false, onClosed: () => () => {}, page } } as unknown as Caller;
  const backend = {
    baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requestHeaders: { Authorization: 'Bearer token' },
  };
  let asked = 0;
  const folders = new WatchFolders({
    dialogs: { open: () => Promise.resolve(asked++ < 2 ? folder : null) },
    backend,
    command: [process.execPath, program],
  });
  onTestFinished(() => {
    folders.stop();
    server.close();
  });
  const { pick, scan, enqueue } = folders.handlers! as Required<NonNullable<typeof folders.handlers>>;
  const { token } = (await pick(caller))!;
  const request = { token, langs: ['de', 'pt-BR'], voiceId: '', preserveBg: true };
  return {
    folder,
    uploads,
    backend,
    token,
    reload: () => reloaded.emit({ url: 'app://ondrelle/' }),
    pick: () => pick(caller),
    scan: () => scan(caller, token),
    // Without an entry the folder is scanned and its first film sent; a given entry goes through
    // as it is, so a test can alter it.
    enqueue: async (entry?: WatchEntry) =>
      enqueue(caller, { ...request, entry: entry ?? (await scan(caller, token))[0]! }),
  };
}

test('a film of the folder arrives in the queue whole, and only while it is as it was listed', async () => {
  const { folder, uploads, scan, enqueue, pick } = await watch();
  symlinkSync('/etc/passwd', join(folder, 'link.mp4'));
  // The link is absent although its name ends in .mp4. The size is 15 because 'moving pictures'
  // has 6 + 1 + 8 characters of one byte each.
  expect(await scan()).toEqual([{ name: 'new "film".mp4', size: 15, mtime: expect.any(Number) as number }]);
  expect(await pick()).toBeNull();
  await enqueue();
  const [{ authorization, body }] = uploads as [(typeof uploads)[0]];
  expect(authorization).toBe('Bearer token');
  expect(body).toMatch(/name="langs"\r\n\r\nde,pt-BR\r\n/);
  expect(body).toMatch(/name="preserve_bg"\r\n\r\ntrue\r\n/);
  // The empty `voiceId` leaves the field out altogether instead of sending an empty one.
  expect(body).not.toContain('voice_id');
  expect(body).toMatch(/name="video"; filename="new %22film%22.mp4"\r\n.*\r\n\r\nmoving pictures\r\n--/);

  const [entry] = await scan();
  // The listed size is 15, so an entry that claims 3 no longer matches the file and is refused.
  await expect(enqueue({ ...entry!, size: 3 })).rejects.toThrow('The file has changed meanwhile');
  // Names that lead out of the folder, and the link that was not listed, must be refused even when
  // the caller supplies them directly.
  for (const name of ['../bridge/program.mjs', '..', 'link.mp4']) {
    await expect(enqueue({ ...entry!, name })).rejects.toThrow();
  }
  // Still the one upload from above: the refused calls sent nothing.
  expect(uploads).toHaveLength(1);
});

test('a film is listed only once whoever writes it has closed it', async () => {
  const { folder, scan } = await watch();
  const names = async () => (await scan()).map(({ name }) => name);
  const copy = openSync(join(folder, 'copy.mp4'), 'w');
  // A handle open for reading must not hide a film; only the one open for writing does.
  const reader = openSync(join(folder, 'new "film".mp4'), 'r');
  // The empty copy looks the same in both listings, so an unchanged size must not be taken for a
  // finished file.
  for (let listing = 0; listing < 2; listing++) expect(await names()).toEqual(['new "film".mp4']);
  closeSync(copy);
  closeSync(reader);
  expect((await names()).toSorted()).toEqual(['copy.mp4', 'new "film".mp4']);
});

test('a refused upload is told, and a page that was loaded anew has lost the folder', async () => {
  const { enqueue, backend, reload, scan, pick, token } = await watch({ status: 507 });
  await expect(enqueue()).rejects.toThrow('Watch upload failed');
  const { baseUrl } = backend;
  // The path becomes /somewhere/batch/enqueue, which the server answers with 404, and that is told
  // apart from the 507 before. `WatchFolders` was given this same object, so the change reaches
  // the next upload.
  backend.baseUrl += '/somewhere';
  await expect(enqueue()).rejects.toThrow('Backend unavailable');
  backend.baseUrl = baseUrl;
  const [entry] = await scan();
  // The entry is scanned beforehand so that the upload starts before `reload` runs. The
  // expectation is attached at once and awaited later, which keeps the rejection from going
  // unhandled in between.
  const cutOff = expect(enqueue(entry)).rejects.toThrow('Watch upload failed');
  reload();
  await cutOff;
  // `scan` throws at once instead of returning a rejected promise, hence the function itself is
  // passed and nothing is awaited.
  expect(scan).toThrow('Watch folder is not authorized');
  expect((await pick())!.token).not.toBe(token);
});
