import { createWriteStream } from 'node:fs';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { replaceWhole, sync } from '#node/files/replace-whole.ts';
import { readAs } from '#shared/utils/stored.ts';
import type { Parcel } from '../hub/content.ts';
import type { Origin } from '../hub/source.ts';
import { type Asking, ask, askJson } from '../outside/http-client.ts';
import { DownloadFailure, explain, isLocal, refuse, unreachable } from './download-failure.ts';
import { fileSha256 } from '#node/files/file-sha256.ts';
import { keepUsable, sizeOnDisk } from './leftovers.ts';
import { MANIFEST, type Manifest, PART, modelFiles, sizeOf } from './manifest.ts';

/** The server sends more than it has listed. */
class Surplus extends DownloadFailure {}

export interface Way {
  origin: Origin;
  asking: Asking;
  signal: AbortSignal;
}

export interface Fetching extends Way {
  id: string;
  folder: string;
  manifest: Manifest;
  /** Called once it is known what is still to come, and before any of it is written. */
  begin: () => void;
  /** Bytes that have arrived; less than nothing when some must come again. */
  arrived: (bytes: number) => void;
}

/** After a press on a button one soon learns that nobody answers. A download that runs outlasts half a minute without a line. */
const TRIES = { first: 4, running: 8 };
const FIRST_PAUSE_MS = 250;

/** Fetches all files that are not there yet, each from where it stopped, and checks each against its digest. */
export async function fetchFiles(fetching: Fetching): Promise<void> {
  try {
    await complete(fetching);
  } catch (error) {
    fetching.signal.throwIfAborted();
    throw explain(error);
  }
}

async function complete(fetching: Fetching) {
  const { id, folder, manifest, signal, begin } = fetching;
  await keepUsable(folder, manifest, signal);
  signal.throwIfAborted();
  begin();
  await mkdir(folder, { recursive: true });
  await replaceWhole(join(folder, MANIFEST), (draft) => writeFile(draft, JSON.stringify(manifest)));
  for (const file of manifest.files) {
    const whole = join(folder, file.path);
    if ((await sizeOnDisk(whole)) === file.size) continue;
    const part = whole + PART;
    await fetchFile(fetching, file, part);
    signal.throwIfAborted();
    if ((await fileSha256(part, signal)) !== file.sha256) {
      await rm(part);
      throw new DownloadFailure(`${file.path} of ${id} arrived damaged. Try again to fetch it anew.`);
    }
    await sync(part);
    await rename(part, whole);
  }
}

/** Other editions of a model differ in size, but none is so much smaller than what the hub has. */
const SMALLEST_SHARE = 0.1;

export async function listFiles({ id, megabytes }: Parcel, { origin, asking, signal }: Way): Promise<Manifest> {
  const address = `${origin.url}/api/models/${id}`;
  const manifest = await stubbornly(TRIES.first, signal, async () => {
    const { status, headers, value } = await askJson(address, { ...asking, signal });
    refuse(status, headers, origin);
    return readAs(modelFiles, value);
  });
  if (!manifest || sizeOf(manifest) < megabytes * 2 ** 20 * SMALLEST_SHARE)
    throw new DownloadFailure(
      `${new URL(origin.url).host} does not offer ${id} in a form that can be used.`,
      unreachable(origin),
    );
  return manifest;
}

async function fetchFile(fetching: Fetching, { path, size }: Manifest['files'][number], part: string) {
  const { id, origin, asking, signal, arrived } = fetching;
  let furthest = 0;
  let ranges = true;
  await stubbornly(TRIES.running, signal, async (progress) => {
    const start = (await sizeOnDisk(part)) ?? 0;
    if (start === size && size > 0) return;
    if (start < size) furthest = Math.max(furthest, start);
    const goOn = ranges && start > 0 && start < size;
    const answer = await ask(`${origin.url}/${id}/files/${path}`, {
      ...asking,
      signal,
      headers: { ...asking.headers, ...(goOn && { range: `bytes=${start}-` }) },
    });
    const status = answer.statusCode ?? 0;
    if (status >= 300) answer.destroy();
    if (goOn && status === 416) ranges = false;
    refuse(status, answer.headers, origin);
    // A server that knows no ranges sends everything again.
    const resumed = goOn && status === 206;
    if (start > 0 && !resumed) arrived(-start);
    let at = resumed ? start : 0;
    try {
      await pipeline(
        counted(answer, size - at, (bytes) => {
          at += bytes;
          // What comes again and again is no progress.
          if (at > furthest) progress();
          furthest = Math.max(furthest, at);
          arrived(bytes);
        }),
        createWriteStream(part, { flags: resumed ? 'a' : 'w' }),
        { signal },
      );
    } catch (error) {
      if (error instanceof Surplus) await rm(part, { force: true });
      throw error;
    }
    if ((await sizeOnDisk(part)) !== size) throw new Error('The server sent less than it had announced');
  });
}

/** No server may fill the disk with more than it announced. */
async function* counted(answer: IncomingMessage, expected: number, hear: (bytes: number) => void) {
  let left = expected;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    left -= piece.length;
    if (left < 0) throw new Surplus('The server sent more than it had announced.');
    yield piece;
    hear(piece.length);
  }
}

/** A line that breaks is taken up again; only one that brings nothing any more is given up. */
async function stubbornly<T>(
  tries: number,
  signal: AbortSignal,
  work: (progress: () => void) => Promise<T>,
): Promise<T> {
  for (let failures = 0; ;) {
    try {
      return await work(() => (failures = 0));
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof DownloadFailure || isLocal(error) || ++failures >= tries) throw explain(error);
      await wait(FIRST_PAUSE_MS * 2 ** (failures - 1), undefined, { signal });
    }
  }
}
