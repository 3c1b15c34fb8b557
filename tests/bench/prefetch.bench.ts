import { execFileSync, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { httpsRangeTransport } from '#main/runtime/download/prefetch/byte-ranges.ts';
import { downloadSegmented } from '#main/runtime/download/prefetch/segmented-download.ts';
import { figure, median } from '#tests/support/figure.ts';
import { makeCertificate, trust } from '#tests/support/first-start/certificate.ts';
import type { IndexManners } from '#tests/support/first-start/index-server.ts';
import { wheelBytes, type Wheel } from '#tests/support/first-start/wheels.ts';

const MEGABYTE = 1024 * 1024;
const CONNECTIONS = 8;

const folder = mkdtempSync(join(tmpdir(), 'prefetch-bench-'));
const certificate = makeCertificate(folder);
trust(certificate);
const ranges = httpsRangeTransport({});
afterAll(() => {
  ranges.close();
  rmSync(folder, { recursive: true, force: true });
});

function largeWheel(megabytes: number): Wheel {
  const path = `/packages/large-${megabytes}.whl`;
  const size = megabytes * MEGABYTE;
  const hash = createHash('sha256');
  for (const bytes of wheelBytes({ path }, 0, size)) hash.update(bytes);
  return { name: 'large', version: '1', path, size, sha256: hash.digest('hex') };
}

/** In a process of its own, so that it doesn't take the downloader's time. */
async function startIndex(wheels: Wheel[], manners: IndexManners): Promise<string> {
  const program = `
    import { runnerImport } from 'vite';
    const { module } = await runnerImport('tests/support/first-start/index-server.ts', { configFile: false });
    const { certificate, wheels, manners } = JSON.parse(process.argv[1]);
    const index = await module.startIndex(certificate, wheels);
    index.manners = manners;
    console.log(index.port);
    process.stdin.resume().on('close', () => process.exit());`;
  const given = JSON.stringify({ certificate, wheels, manners });
  const server = spawn(process.execPath, ['--input-type=module', '-e', program, given], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  afterAll(() => void server.kill());
  const [port] = (await once(server.stdout, 'data')) as [Buffer];
  return `https://localhost:${String(port).trim()}`;
}

async function seconds(work: () => unknown): Promise<number> {
  const started = performance.now();
  await work();
  return (performance.now() - started) / 1000;
}

const fetchWheel = (origin: string, { path, sha256, size }: Wheel, connections: number) =>
  downloadSegmented(join(folder, 'fetched.whl'), {
    urls: [origin + path],
    sha256,
    size,
    connections,
    transport: ranges.transport,
    signal: new AbortController().signal,
  });

figure('a large package at 2 MB/s per connection, against one connection', { atLeast: 6 }, async () => {
  const [small, large] = [largeWheel(16), largeWheel(256)];
  const origin = await startIndex([small, large], { bytesPerSecond: 2e6 });
  const alone = small.size / (await seconds(() => fetchWheel(origin, small, 1)));
  const together = large.size / (await seconds(() => fetchWheel(origin, large, CONNECTIONS)));
  console.log(`${(together / MEGABYTE).toFixed(1)} MB/s, one connection ${(alone / MEGABYTE).toFixed(1)} MB/s`);
  return together / alone;
});

figure('a large package without a limit, against a plain download and sha256sum', { atLeast: 0.7 }, async () => {
  const wheel = largeWheel(512);
  const origin = await startIndex([wheel], {});
  const plain = join(folder, 'plain.whl');
  const download = () => {
    execFileSync('curl', ['-sf', '--cacert', certificate.file, '-o', plain, origin + wheel.path]);
    execFileSync('sha256sum', [plain]);
  };
  const ours: number[] = [];
  const theirs: number[] = [];
  for (let round = 0; round < 5; round++) {
    ours.push(await seconds(() => fetchWheel(origin, wheel, CONNECTIONS)));
    theirs.push(await seconds(download));
  }
  console.log(`${median(ours).toFixed(2)} s, plain ${median(theirs).toFixed(2)} s`);
  return median(theirs) / median(ours);
});
