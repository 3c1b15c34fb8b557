import { mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { syncLockedWithMirror } from '#main/runtime/download/locked-sync.ts';
import { raceAutoPypiMirror } from '#main/runtime/download/pypi-mirror.ts';
import { isTransientDownloadFailure, retryTransientDownload } from '#main/runtime/download/transient-download.ts';

const ORIGIN = 'https://files.test/packages/';
const MIRROR = 'https://mirror.test/pypi/packages/';
const SCIPY = `${ORIGIN}aa/scipy-1-py3-none-any.whl`;
const TORCH = 'https://torch.test/whl/torch-2-py3-none-any.whl';
const sources = { packageFiles: ORIGIN, packageFilesMirror: MIRROR } as RuntimeSources;
const LOCK = [
  '[[package]]',
  'name = "scipy"',
  `source = { registry = "https://index.test/simple" }`,
  `wheels = [{ url = "${ORIGIN}aa/small-1-py3-none-any.whl", hash = "sha256:${'a'.repeat(64)}", size = 262143 },`,
  `{ url = "${SCIPY}", hash = "sha256:${'b'.repeat(64)}", size = 262144 }]`,
  '[[package]]',
  'name = "torch"',
  `wheels = [{ url = "${TORCH}", hash = "sha256:${'c'.repeat(64)}" }]`,
  '',
].join('\r\n');
const live = new AbortController().signal;

/** What each run of the sync found in the lock, and what was said meanwhile. */
async function sync(mirror: string | null, wheels: Record<string, string>, outcomes: ('fails' | 'ends')[] = []) {
  const project = mkdtempSync(join(tmpdir(), 'sync-'));
  const path = join(project, 'uv.lock');
  writeFileSync(path, LOCK);
  const runs: string[][] = [];
  const said: string[] = [];
  const controller = new AbortController();
  const run = async () => {
    runs.push([...readFileSync(path, 'utf8').matchAll(/url = "([^"]+(?:scipy|torch)[^"]+)"/g)].map(([, url]) => url!));
    const outcome = outcomes.shift();
    if (outcome === 'ends') controller.abort();
    if (outcome) throw new Error(`it ${outcome}\nat length`);
  };
  const result = await syncLockedWithMirror(run, {
    project,
    mirror,
    wheels: new Map(Object.entries(wheels)),
    sources,
    signal: controller.signal,
    callbacks: {
      log: (line) => said.push(line),
      pypiHost: (host) => said.push(host),
      step: () => {},
      due: () => {},
      transfer: () => {},
    },
  }).catch((error: Error) => error.message.split('\n')[0]);
  expect(readFileSync(path, 'utf8')).toBe(LOCK);
  expect(readdirSync(project)).toEqual(['uv.lock']);
  rmSync(project, { recursive: true });
  return { runs, said, result };
}

test('packages come from the mirror and the disk, then from the origin, and the lock is as before', async () => {
  const mirrored = `${MIRROR}aa/scipy-1-py3-none-any.whl`;
  const local = 'file:///kept/torch.whl';
  const wheels = { [TORCH]: local };

  expect((await sync(null, {})).runs).toEqual([[SCIPY, TORCH]]);
  expect((await sync(MIRROR, wheels)).runs).toEqual([[mirrored, local]]);
  const worst = await sync(MIRROR, wheels, ['fails', 'fails', 'fails']);
  expect(worst.runs).toEqual([
    [mirrored, local],
    [SCIPY, local],
    [SCIPY, TORCH],
  ]);
  expect(worst.result).toBe('it fails');
  expect(worst.said.slice(1)).toEqual([
    'mirror.test',
    'Mirror download failed (it fails); retrying from files.test.',
    'files.test',
    'Install from the pre-downloaded wheels failed (it fails); letting uv download them.',
  ]);
  expect(await sync(MIRROR, wheels, ['ends'])).toMatchObject({ runs: [[mirrored, local]], result: 'it ends' });
});

test('the mirror is taken when it is clearly faster', async () => {
  const race = async (originMs: number | null, mirrorMs: number | null, lock = LOCK) =>
    (
      await raceAutoPypiMirror(lock, sources, live, async (url) => {
        expect(url).toMatch(/scipy-1-/);
        return url.startsWith(MIRROR) ? mirrorMs : originMs;
      })
    ).mirror;
  expect(await race(1000, 799)).toBe(MIRROR);
  expect(await race(1000, 800)).toBeNull();
  expect(await race(null, 5000)).toBe(MIRROR);
  expect(await race(null, null)).toBeNull();
  expect(await race(1000, 1, '')).toBeNull();
});

test('a sync is repeated after faults that pass, and no others', async () => {
  const run = async (error: Error) => {
    let runs = 0;
    const waits: number[] = [];
    const step = () => Promise.reject((runs++, error));
    const sleep = async (ms: number) => waits.push(ms);
    const last: Error = await retryTransientDownload(step, live, () => {}, undefined, sleep).catch((end: Error) => end);
    return { runs, waits, last };
  };
  const stalled = Object.assign(new Error('Download timed out: no data for 120 s'), { code: 'DOWNLOAD_STALLED' });
  const { runs, waits, last } = await run(stalled);
  expect([runs, ...waits]).toEqual([3, 5000, 20_000]);
  expect(last).toMatchObject({ code: 'DOWNLOAD_STALLED', cause: stalled });
  expect(last.message).toContain('finished downloads are kept');
  const full = new Error('No space left on device (os error 28)');
  expect(await run(full)).toMatchObject({ runs: 1, last: full });

  const seen = (stderr: string) => isTransientDownloadFailure(Object.assign(new Error('exit 2'), { stderr }));
  expect(seen('HTTP status server error (502 Bad Gateway) for url')).toBe(true);
  expect(seen('error: status code: 501')).toBe(false);
  expect(seen('HTTP status client error (404 Not Found)')).toBe(false);
  expect(seen('Request failed after 3 retries\n  ╰─▶ Hash mismatch for `scipy==1`')).toBe(false);
});
