import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { access, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removalHandlers, type RemovalServices } from '#main/data/removal-handlers.ts';

test('a reset takes the models in use, and nothing once the folders are others than those listed', async () => {
  const home = await mkdtemp(join(tmpdir(), 'ondrelle-home-'));
  const [data, used, chosen] = ['.kestrane', 'used', 'chosen'].map((name) => join(home, name)) as [
    string,
    string,
    string,
  ];
  for (const folder of [data, join(used, 'models--a'), join(chosen, 'models--b')])
    await mkdir(folder, { recursive: true });
  await writeFile(join(data, 'prefs.json'), '{}');

  // The user has chosen another folder, and the backend has not started there yet.
  let models = { configured: chosen, effective: used };
  const server = createServer(({ url }, answer) => {
    answer.end(JSON.stringify(url === '/system/info' ? { app_version: '1', data_dir: data } : models));
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  onTestFinished(async () => {
    server.close();
    await rm(home, { recursive: true });
  });
  const status = { stage: 'ready' };
  const work = { start: () => Promise.resolve(), stop: () => Promise.resolve() };
  const handlers = removalHandlers({
    supervisor: {
      baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      requestHeaders: {},
      status,
      dataDirectory: data,
    },
    maintenance: { withOwnBackend: (_: string, run: (backend: typeof work) => unknown) => run(work) },
    folders: { home, temp: join(home, 'tmp'), userData: home, logs: home },
  } as unknown as RemovalServices);
  const caller = {} as never;

  const listed = await handlers.scanReset(caller);
  expect(listed.find(({ key }) => key === 'models')?.paths).toEqual([join(used, 'models--a')]);
  models = { configured: chosen, effective: chosen };
  await expect(handlers.purgeReset(caller, ['models'])).rejects.toThrow('reset_folders_changed');
  models = { configured: chosen, effective: used };
  expect(await handlers.purgeReset(caller, ['models'])).toMatchObject({
    removed: [join(used, 'models--a')],
    refused: [],
  });
  await access(join(chosen, 'models--b'));

  // A backend that no longer starts may do so without its settings.
  server.close();
  server.closeAllConnections();
  await expect(handlers.scanReset(caller)).rejects.toThrow();
  status.stage = 'crashed';
  await handlers.scanReset(caller);
  expect(await handlers.purgeReset(caller, ['settings'])).toMatchObject({ removed: [join(data, 'prefs.json')] });
});
