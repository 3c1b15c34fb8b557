import { copyFileSync, existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { httpsRangeTransport } from '#main/runtime/download/prefetch/byte-ranges.ts';
import { fileSha256 } from '#node/files/file-sha256.ts';
import type { LockedWheel } from '#main/runtime/download/prefetch/locked-wheels.ts';
import { prefetchWheels, type WheelPrefetch } from '#main/runtime/download/prefetch/prefetch-wheels.ts';
import { downloadSegmented } from '#main/runtime/download/prefetch/segmented-download.ts';
import { makeCertificate, trust } from '#tests/support/first-start/certificate.ts';
import { startIndex, type IndexServer } from '#tests/support/first-start/index-server.ts';
import { makeWheels } from '#tests/support/first-start/wheels.ts';

const CHUNK = 64 * 1024;
const wheel = makeWheels(0.01).find(({ name }) => name === 'nvidia-cublas-cu12')!;
const root = mkdtempSync(join(tmpdir(), 'prefetch-'));
const folder = () => mkdtempSync(join(root, 'one-'));

let index: IndexServer;
let ranges: ReturnType<typeof httpsRangeTransport>;
let origin: string;
let planned: LockedWheel;
beforeAll(async () => {
  const certificate = makeCertificate(folder());
  trust(certificate);
  index = await startIndex(certificate, [wheel]);
  ranges = httpsRangeTransport({});
  origin = `https://localhost:${index.port}`;
  planned = { ...wheel, url: origin + wheel.path, filename: 'cublas+1.whl' };
});
afterAll(async () => {
  ranges.close();
  await index.close();
  rmSync(root, { recursive: true });
});
beforeEach(() => {
  index.manners = {};
  index.requests.length = 0;
  index.sent = 0;
});

const FROM_MIRROR = /^\/pypi/;

async function prefetch(more: Partial<WheelPrefetch> = {}, wheels = [planned]) {
  const said: string[] = [];
  const transfers: [number, number][] = [];
  const dir = more.dir ?? folder();
  const local = await prefetchWheels(wheels, {
    dir,
    connections: 4,
    ranges,
    signal: new AbortController().signal,
    mirror: null,
    sources: { packageFiles: `${origin}/packages/` },
    reserveBytes: 0,
    minBytes: 0,
    chunkBytes: CHUNK,
    retryDelayMs: 1,
    log: (line) => said.push(line),
    due() {},
    transfer: (_, received, total) => transfers.push([received, total]),
    ...more,
  });
  const file = local.get(planned.url);
  const right = file !== undefined && (await fileSha256(fileURLToPath(file))) === wheel.sha256;
  return { dir, right, transfers, said: said.join('\n') };
}

test('a package comes in parts, is whole and right, and serves the next attempt too', async () => {
  const { dir, right, transfers } = await prefetch();
  expect(right).toBe(true);
  expect(index.sent).toBe(wheel.size);
  expect(transfers.at(-1)).toEqual([wheel.size, wheel.size]);

  mkdirSync(join(dir, 'of another plan'));
  expect(await prefetch({ dir }, [{ ...planned, size: 0 }])).toMatchObject({ right: true });
  expect(readdirSync(dir)).toEqual([wheel.sha256.slice(0, 16)]);
  expect(index.sent).toBe(wheel.size);
});

test('broken connections and passing faults of the server cost only what was under way', async () => {
  const faults = { 3: 'breaks', 5: 503, 6: 429, 9: 'breaks' } as const;
  index.manners.fault = (_, time) => faults[time as keyof typeof faults];
  expect(await prefetch()).toMatchObject({ right: true });
  expect(index.sent).toBeLessThanOrEqual(wheel.size + CHUNK);
});

test('a connection that falls silent is given up after half a minute, and the rest goes on', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  index.manners.fault = (_, time) => ({ 2: 'stalls', 4: 'silent' } as const)[time];
  const fetched = prefetch();
  const segments = Math.ceil(wheel.size / CHUNK);
  await expect.poll(() => index.requests.length).toBe(segments);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(index.requests).toHaveLength(segments);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await fetched).toMatchObject({ right: true });
  expect(index.requests).toHaveLength(segments + 2);
});

test('a mirror that refuses, ignores ranges, has another file or lies is left for the origin', async () => {
  const mirror = `${origin}/pypi/packages/`;
  expect(await prefetch({ mirror })).toMatchObject({ right: true });
  expect(index.requests.every((path) => FROM_MIRROR.test(path))).toBe(true);

  for (const fault of [403, 'whole', 'grown', 'lies'] as const) {
    index.requests.length = 0;
    index.manners.fault = (path) => (FROM_MIRROR.test(path) ? fault : undefined);
    expect(await prefetch({ mirror }), `a mirror that ${fault}`).toMatchObject({ right: true });
    expect(index.requests.at(-1)).toBe(wheel.path);
  }
});

test('what the origin has changed is never called whole, and is left to uv', async () => {
  for (const fault of ['lies', 'whole', 404, 503] as const) {
    index.manners.fault = () => fault;
    const { dir, right, transfers, said } = await prefetch();
    expect(right).toBe(false);
    expect(transfers.at(-1)).toEqual([0, 0]);
    expect(said).toContain('failed (');
    expect(existsSync(join(dir, wheel.sha256.slice(0, 16), planned.filename))).toBe(false);
  }
  expect(await prefetch({ freeBytes: async () => wheel.size - 1 })).toMatchObject({ right: false, transfers: [] });
});

test('killed at any moment, a download goes on with the segments that had arrived', async () => {
  const dir = folder();
  const files = ['a.part', 'a.part.json'];
  const states: { copy: string; sent: number }[] = [];
  index.manners.bytesPerSecond = 200_000;
  const download = (at: string) =>
    downloadSegmented(join(at, 'a'), {
      urls: [planned.url],
      sha256: wheel.sha256,
      size: wheel.size,
      connections: 4,
      chunkBytes: CHUNK,
      transport: ranges.transport,
      signal: new AbortController().signal,
    });
  const running = download(dir);
  await expect.poll(() => index.sent).toBeGreaterThan(0);
  // Whatever a copy made in one go holds is what a killed process would have left.
  while (states.length < 20) {
    await new Promise((resolve) => setTimeout(resolve, Math.random() * 150));
    const copy = folder();
    for (const name of files) copyFileSync(join(dir, name), join(copy, name));
    states.push({ copy, sent: index.sent });
    // However slow this is, the download must not end before.
    index.manners.bytesPerSecond = index.sent > wheel.size / 2 ? 10_000 : 200_000;
  }
  index.manners = {};
  await running;
  for (const { copy, sent } of states) {
    index.sent = 0;
    await download(copy);
    expect(await fileSha256(join(copy, 'a'))).toBe(wheel.sha256);
    expect(readdirSync(copy)).toEqual(['a']);
    // What was under way on each of the four connections, and what the network held back.
    expect(index.sent).toBeLessThanOrEqual(wheel.size - sent + 5 * CHUNK);
  }
});

test('a cancelled download ends at once and keeps its place, unless it is divided in another way now', async () => {
  for (const chunkBytes of [CHUNK, CHUNK / 2]) {
    index.manners.bytesPerSecond = 400_000;
    index.sent = 0;
    const controller = new AbortController();
    const dir = folder();
    const cancelled = prefetch({ dir, signal: controller.signal });
    await expect.poll(() => index.sent).toBeGreaterThan(8 * CHUNK);
    controller.abort(new Error('enough'));
    await expect(cancelled).rejects.toThrow('enough');

    index.manners = {};
    index.requests.length = 0;
    const { right, transfers } = await prefetch({ dir, chunkBytes });
    expect(right).toBe(true);
    const kept = transfers[0]![0];
    expect(kept > 0).toBe(chunkBytes === CHUNK);
    expect(index.requests).toHaveLength(Math.ceil((wheel.size - kept) / chunkBytes));
  }
});
