/*
 * Runs the reset and uninstall handlers against a temporary home folder and a small local HTTP
 * server that plays the backend. startHome builds both and hands the handlers a supervisor whose
 * status object it also returns, so a test can change the stage under them. The first test scans,
 * changes the folders that the server reports, purges, and then closes the server to reach the
 * path that works without a backend. The second one checks what an uninstall sets off outside the
 * disk.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { access, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { removalHandlers, type RemovalServices } from '#main/data/removal-handlers.ts';

const caller = {} as never;

/** A home folder whose backend tells that it uses `folders` in there. */
async function startHome(folders: { configured: string; effective: string }, more: Partial<RemovalServices> = {}) {
  const home = await mkdtemp(join(tmpdir(), 'ondrelle-home-'));
  const data = join(home, '.kestrane');
  await mkdir(data);
  await writeFile(join(data, 'prefs.json'), '{}');
  // The object passed as `folders` is read anew for each request, so a test that changes it
  // afterwards changes the next answer.
  const server = createServer(({ url }, answer) => {
    const models = { configured: join(home, folders.configured), effective: join(home, folders.effective) };
    answer.end(JSON.stringify(url === '/system/info' ? { app_version: '1', data_dir: data } : models));
  }).listen(0, '127.0.0.1');
  // The system picks the port, and address() knows it only once the server listens, so the base
  // URL below can't be built earlier.
  await new Promise((resolve) => server.once('listening', resolve));
  // The first test has closed the server by then. A second close without a callback doesn't throw.
  onTestFinished(async () => {
    server.close();
    await rm(home, { recursive: true });
  });
  const status = { stage: 'ready', managed: true };
  const work = { start: () => Promise.resolve(), stop: () => Promise.resolve() };
  const handlers = removalHandlers({
    supervisor: {
      baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      requestHeaders: {},
      status,
      dataDirectory: data,
      shutdown: () => Promise.resolve(),
    },
    maintenance: { withOwnBackend: (_: string, run: (backend: typeof work) => unknown) => run(work) },
    folders: { home, temp: home, userData: join(home, 'profile'), logs: join(home, 'logs') },
    ownedRuntimeEntries: () => [],
    ...more,
  } as unknown as RemovalServices);
  return { home, data, server, status, handlers };
}

test('a reset takes the models in use, and nothing once the folders are others than those listed', async () => {
  // The user has chosen another folder, and the backend has not started there yet.
  const models = { configured: 'chosen', effective: 'used' };
  const { home, data, server, status, handlers } = await startHome(models);
  for (const model of ['used/models--a', 'chosen/models--b']) await mkdir(join(home, model), { recursive: true });

  const listed = await handlers.scanReset(caller);
  // Both folders hold a model, but only the one in the effective folder is listed.
  expect(listed.find(({ key }) => key === 'models')?.paths).toEqual([join(home, 'used/models--a')]);
  // The purge compares the folders with those of the last scan and rejects before it deletes
  // anything. Once the old folder is back, the same listing is good again without a new scan.
  models.effective = 'chosen';
  await expect(handlers.purgeReset(caller, ['models'])).rejects.toThrow('reset_folders_changed');
  models.effective = 'used';
  expect(await handlers.purgeReset(caller, ['models'])).toMatchObject({
    removed: [join(home, 'used/models--a')],
    refused: [],
  });
  await access(join(home, 'chosen/models--b'));

  // A backend that no longer starts may do so without its settings.
  server.close();
  // Ends connections that are still open, so that none of them can go on answering.
  server.closeAllConnections();
  await expect(handlers.scanReset(caller)).rejects.toThrow();
  // While the stage is "ready", a backend that can't be reached makes the scan fail. Only now does
  // the scan take the models folder from prefs.json.
  status.stage = 'crashed';
  await writeFile(join(data, 'prefs.json'), JSON.stringify({ models_dir: join(home, 'chosen') }));
  const known = await handlers.scanReset(caller);
  expect(known.find(({ key }) => key === 'models')?.paths).toEqual([join(home, 'chosen/models--b')]);
  expect(await handlers.purgeReset(caller, ['settings'])).toMatchObject({ removed: [join(data, 'prefs.json')] });
  expect(await handlers.scanUninstall(caller)).toContainEqual(expect.objectContaining({ key: 'data', path: data }));
});

test('an uninstall leaves no key in the keyring, and waits for none that stays locked', async () => {
  const forgotten = vi.fn(() => Promise.resolve());
  const leave = vi.fn();
  const { handlers } = await startHome(
    { configured: 'models', effective: 'models' },
    {
      cleanup: [process.execPath, '--eval', ''],
      elsewhere: [{ forget: forgotten }, { forget: () => new Promise(() => {}) }],
      leave,
    },
  );
  // The second forget never settles, so this await would never end if the uninstall waited for it
  // without a limit.
  await handlers.purgeUninstall(caller, false);
  expect(forgotten).toHaveBeenCalledOnce();
  expect(leave).toHaveBeenCalledOnce();
});
