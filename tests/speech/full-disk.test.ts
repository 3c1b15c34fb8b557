import * as v from 'valibot';
import { execFileSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Writable } from 'node:stream';
import { JsonFile } from '#node/files/json-file.ts';
import { soundEntries } from '#shared/utils/stored.ts';
import { usualConditions } from '#speech/control/conditions.ts';
import { upload } from '#shared/wire/fields.ts';
import { gives, route } from '#shared/wire/route.ts';
import { serve } from '#speech/http/serve.ts';
import { createApi } from '#speech/http/server.ts';
import { runTool } from '#speech/media/run.ts';
import type { Service } from '#speech/service.ts';
import { Scratch } from '#speech/state/scratch.ts';
import { Workshop } from '#speech/workshop.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

const disk = vi.hoisted(() => ({ folder: '', bytes: Infinity }));
const used = () => readdirSync(disk.folder).reduce((sum, name) => sum + statSync(join(disk.folder, name)).size, 0);

vi.mock('node:fs/promises', async (load) => {
  const real = await load<typeof import('node:fs/promises')>();
  const limited =
    (write: typeof real.writeFile): typeof real.writeFile =>
    async (path, content, options) => {
      if (used() + (content as string | Buffer).length > disk.bytes)
        throw Object.assign(new Error('No space left'), { code: 'ENOSPC' });
      await write(path, content, options);
    };
  return { ...real, writeFile: limited(real.writeFile), appendFile: limited(real.appendFile as typeof real.writeFile) };
});

vi.mock('node:fs', async (load) => ({
  ...(await load<typeof import('node:fs')>()),
  createWriteStream: () =>
    new Writable({
      write: (_piece, _encoding, done) =>
        void setTimeout(() => done(Object.assign(new Error('No space left'), { code: 'ENOSPC' })), 5),
    }),
}));

test('on a full disk a list cannot grow, but everything can be removed from it', async () => {
  disk.folder = await mkdtemp(join(tmpdir(), 'ondrelle-full-disk-'));
  onTestFinished(() => rm(disk.folder, { recursive: true }));
  const open = () =>
    new JsonFile(join(disk.folder, 'list.json'), [], soundEntries(v.object({ id: v.string() })), { holds: null });
  const list = open();
  const add = () => list.change((before) => [...before, { id: 'a'.repeat(100) }]);
  for (let count = 0; count < 9; count++) await add();
  while (list.value.length > 0) {
    // Other programs take whatever becomes free.
    disk.bytes = used();
    await expect(add()).rejects.toMatchObject({ code: 'ENOSPC' });
    await list.change((before) => before.slice(1));
  }
  expect(open().value).toEqual([]);
});

test('a sound is written whole or not at all, also when the disk is full only for the end of it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-full-disk-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // The system takes as much of a write as fits, as it does on a full disk.
  const limit = (bytes: number | '') =>
    execFileSync('prlimit', ['--pid', String(process.pid), `--fsize=${bytes || 'unlimited'}:`]);
  const ignore = () => {};
  process.on('SIGXFSZ', ignore);
  limit(2 ** 20);
  onTestFinished(() => {
    limit('');
    process.off('SIGXFSZ', ignore);
  });
  const workshop = new Workshop(join(import.meta.dirname, '../../dist/speech/worker.js'));
  const lay = (seconds: number) =>
    workshop.run('layTrack', { clips: [], seconds, sampleRate: 24_000, to: join(folder, 'track.wav') });
  await lay(21);
  await expect(lay(22)).rejects.toMatchObject({ code: 'EFBIG' });

  const silence = ['-v', 'error', '-y', '-f', 'lavfi', '-i', 'anullsrc', '-t', '0.1', '-f', 'wav'];
  const { signal } = new AbortController();
  await expect(runTool('ffmpeg', [...silence, '/dev/full'], { signal })).rejects.toThrow('No space left');
});

test('who sends a large file to a full disk hears that it is full', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-full-disk-'));
  const service = {
    settings: {},
    activity: {},
    conditions: usualConditions(),
    journal: { write: () => {} },
    scratch: new Scratch(folder),
  } as unknown as Service;
  const file = route('POST /file', { summary: '', file: { file: upload }, gives: gives<object>() });
  const server = createApi(service, serve({ file }, { file: () => ({}) }));
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(async () => {
    server.closeAllConnections();
    server.close();
    await rm(folder, { recursive: true });
  });
  const { port } = server.address() as AddressInfo;
  const heard = new Promise((resolve, reject) => {
    const request = http.request({ port, path: '/file', method: 'POST', agent: false });
    // An answer before the end would break the connection under the sender.
    request.on('response', (answer) => resolve([answer.statusCode, request.writableEnded])).on('error', reject);
    request.write('piece');
    setTimeout(() => request.end(Buffer.alloc(2 ** 20)), 100);
  });
  expect(await heard).toEqual([507, true]);
});
