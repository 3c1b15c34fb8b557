/*
 * Fetches the large wheels of a lock ahead of uv and returns a map from each wheel's lock address
 * to the file URL of its local copy. Sizes are settled first, since they decide which wheels are
 * large enough and whether the disk has room for them. The wheels then go one by one through
 * `downloadSegmented`, each into its own folder under `dir`, where a later run finds finished and
 * partial files again. A download that fails leaves its wheel out of the map, while an abort ends
 * the whole run.
 */
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { freeBytes as freeOnDisk } from '#main/files/facts.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { formatSetupBytes } from '#shared/utils/setup-bytes.ts';
import type { DownloadCallbacks } from '../callbacks.ts';
import type { LocalWheels } from '../locked-sync.ts';
import { errorSummary } from '../transient-download.ts';
import type { HttpsRanges } from './byte-ranges.ts';
import { fileSha256 } from '#node/files/file-sha256.ts';
import type { LockedWheel } from './locked-wheels.ts';
import { PREFETCH_MIN_BYTES } from './plan.ts';
import { downloadSegmented, WrongFileError } from './segmented-download.ts';

export interface WheelPrefetch extends Pick<DownloadCallbacks, 'log' | 'due' | 'transfer'> {
  /** Keeps what was fetched until uv has installed it. */
  dir: string;
  connections: number;
  ranges: Pick<HttpsRanges, 'transport' | 'probeSize'>;
  signal: AbortSignal;
  mirror: string | null;
  sources: Pick<RuntimeSources, 'packageFiles'>;
  /** Disk space that must stay free. */
  reserveBytes: number;
  minBytes?: number;
  freeBytes?: (dir: string) => Promise<number>;
  chunkBytes?: number;
  retryDelayMs?: number;
}

interface SizedWheel extends LockedWheel {
  /** An earlier attempt has fetched it, and that was checked for its size. */
  finished?: boolean;
}

const folderOf = ({ sha256 }: LockedWheel) => sha256.slice(0, 16);

/** Fetches the large wheels one after the other, each over many connections. What fails is left to uv, as small ones are. */
export async function prefetchWheels(planned: readonly LockedWheel[], options: WheelPrefetch): Promise<LocalWheels> {
  const {
    dir,
    connections,
    signal,
    reserveBytes,
    log,
    freeBytes = freeOnDisk,
    minBytes = PREFETCH_MIN_BYTES,
  } = options;
  const local = new Map<string, string>();
  if (connections < 2) return local;
  const sized = await withSizes(planned, options);
  options.due(sized.map(({ name, size }) => ({ name, bytes: size })));
  const wheels = sized.filter(({ size }) => size >= minBytes);
  if (wheels.length === 0) return local;

  await mkdir(dir, { recursive: true });
  const kept = new Set(wheels.map(folderOf));
  // Whatever else lies in `dir` is deleted, so it must hold nothing but these folders. This comes
  // before the space check so that the room it frees counts.
  for (const name of await readdir(dir))
    if (!kept.has(name)) await rm(join(dir, name), { recursive: true, force: true });
  let needed = reserveBytes;
  // Only what is still to come needs room: a 200 MiB wheel with 150 MiB on the disk adds 50 MiB to
  // the reserve.
  for (const wheel of wheels) needed += wheel.size - (await bytesOnDisk(join(dir, folderOf(wheel))));
  if ((await freeBytes(dir).catch(() => Infinity)) < needed) {
    log('Skipping multi-connection downloads: not enough free space to keep the wheels until uv installs them.');
    return local;
  }

  for (const wheel of wheels) {
    const folder = join(dir, folderOf(wheel));
    try {
      await mkdir(folder, { recursive: true });
      await fetchWheel(wheel, join(folder, wheel.filename), options);
      // A "+" in the name is encoded as in the lock.
      local.set(wheel.url, `${pathToFileURL(folder).href}/${encodeURIComponent(wheel.filename)}`);
    } catch (error) {
      // An abort must reach the caller instead of passing for one failed wheel, after which the
      // loop would go on.
      signal.throwIfAborted();
      log(`Multi-connection download of ${wheel.name} failed (${errorSummary(error)}); uv will download it instead.`);
      options.transfer(wheel.name, 0, 0);
    }
  }
  return local;
}

/** What an earlier attempt has fetched needs no room again. A file that is still growing has its full length at once. */
async function bytesOnDisk(folder: string): Promise<number> {
  let bytes = 0;
  for (const name of await readdir(folder).catch(() => []))
    bytes += ((await stat(join(folder, name)).catch(() => undefined))?.blocks ?? 0) * 512;
  return bytes;
}

/** A lock doesn't always tell the sizes, and an index never does. */
async function withSizes(
  planned: readonly LockedWheel[],
  { dir, ranges, signal }: WheelPrefetch,
): Promise<SizedWheel[]> {
  const wheels: SizedWheel[] = [];
  for (const wheel of planned) {
    const kept = wheel.size === 0 ? await finishedSize(join(dir, folderOf(wheel), wheel.filename), wheel) : 0;
    // The first that isn't 0 wins: the lock's size, the finished file's, the server's. If the
    // probe fails too, the size stays 0 and the default minimum leaves the wheel to uv.
    const size = wheel.size || kept || (await ranges.probeSize(wheel.url, signal).catch(() => 0));
    // The catch above swallows an abort too, so it is raised here.
    signal.throwIfAborted();
    wheels.push({ ...wheel, size, finished: kept > 0 });
  }
  return wheels;
}

/** 0 unless an earlier attempt has fetched the whole file. */
async function finishedSize(file: string, wheel: LockedWheel): Promise<number> {
  const size = (await stat(file).catch(() => undefined))?.size ?? 0;
  // The length is compared first, as hashing reads the whole file. An unknown size is replaced by
  // the file's own, and then the hash alone decides.
  return size > 0 && size === (wheel.size || size) && (await fileSha256(file)) === wheel.sha256 ? size : 0;
}

async function fetchWheel(wheel: SizedWheel, file: string, options: WheelPrefetch): Promise<void> {
  const { mirror, sources, connections, log, transfer } = options;
  const { name, url, size, sha256 } = wheel;
  if (wheel.finished || (await finishedSize(file, wheel)) > 0) {
    log(`Reusing the ${name} wheel downloaded by an earlier attempt.`);
    transfer(name, size, size);
    return;
  }
  const mirrored = mirror !== null && url.startsWith(sources.packageFiles);
  // The lock's address stays last because `downloadSegmented` keeps the last one in the state of
  // the partial file. Segments that came through the mirror therefore still count when a later run
  // uses none.
  const urls = mirrored ? [mirror + url.slice(sources.packageFiles.length), url] : [url];
  log(`Fetching ${name} (${formatSetupBytes(size)}) from ${new URL(urls[0]!).host} over ${connections} connections.`);
  const started = performance.now();
  let before: number | undefined;
  const download = (from: readonly string[]) =>
    downloadSegmented(file, {
      ...options,
      urls: from,
      sha256,
      size,
      transport: options.ranges.transport,
      onProgress: (received) => {
        // The first report comes before any new byte, so it tells what earlier runs left. With 40
        // of 100 MiB already there, the speed is reckoned from the other 60.
        before ??= received;
        transfer(name, received, size);
      },
    });
  await download(urls).catch((error: unknown) => {
    // Only a wrong hash from the mirror leads to a second download, from the lock's address alone.
    // The bad file has been discarded by then, so nothing of it is reused.
    if (!mirrored || !(error instanceof WrongFileError)) throw error;
    log(`The mirror has another ${name} than the lock names; fetching it from ${new URL(url).host}.`);
    return download([url]);
  });
  const seconds = Math.max(1, Math.round((performance.now() - started) / 1000));
  log(`Fetched ${name} in ${seconds} s (${formatSetupBytes((size - before!) / seconds)}/s).`);
}
