import { createWriteStream } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { makeFolder } from '#node/files/make-folder.ts';
import { replaceWhole, sync } from '#node/files/replace-whole.ts';
import type { Origin } from '../hub/source.ts';
import { type Asking, ask } from '../outside/http-client.ts';
import { DownloadFailure, explain, refuse } from './download-failure.ts';
import { fileSha256 } from '#node/files/file-sha256.ts';
import { say } from '../texts.ts';
import { keepUsable, sizeOnDisk } from './leftovers.ts';
import { MANIFEST, type Manifest, PART } from './manifest.ts';
import { Patience } from './patience.ts';

/** The server sends more than it has listed. */
class Surplus extends DownloadFailure {}

export interface Way {
  origin: Origin;
  asking: Asking;
  signal: AbortSignal;
}

export interface Fetching extends Way {
  repository: string;
  folder: string;
  manifest: Manifest;
  /** Called once it is known what is still to come, and before any of it is written. */
  begin: () => void;
  /** Bytes that have arrived; less than nothing when some must come again. */
  arrived: (bytes: number) => void;
}

/** Where a file of a repository is had, here or at a mirror. */
export const addressOf = (
  { url }: Origin,
  repository: string,
  revision: string,
  { from, path }: Pick<Manifest['files'][number], 'from' | 'path'>,
): string => `${url}/${repository}/resolve/${revision}/${(from ?? path).split('/').map(encodeURIComponent).join('/')}`;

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
  const { repository, folder, manifest, signal, begin } = fetching;
  const patience = new Patience();
  await keepUsable(folder, manifest, signal);
  signal.throwIfAborted();
  begin();
  await makeFolder(folder);
  await replaceWhole(join(folder, MANIFEST), (draft) => writeFile(draft, JSON.stringify(manifest)));
  for (const file of manifest.files) {
    const whole = join(folder, file.path);
    if ((await sizeOnDisk(whole)) === file.size) continue;
    const part = whole + PART;
    await fetchFile(fetching, file, part, patience);
    signal.throwIfAborted();
    if ((await fileSha256(part, signal)) !== file.sha256) {
      await rm(part);
      throw new DownloadFailure(
        say('{{file}} of {{repository}} arrived damaged. Try again to fetch it anew.', { file: file.path, repository }),
      );
    }
    await sync(part);
    await rename(part, whole);
  }
}

async function fetchFile(fetching: Fetching, file: Manifest['files'][number], part: string, patience: Patience) {
  const { repository, manifest, origin, asking, signal, arrived } = fetching;
  const { size } = file;
  const address = addressOf(origin, repository, manifest.revision ?? 'main', file);
  let furthest = 0;
  let ranges = true;
  await patience.try(signal, async (progress) => {
    const start = (await sizeOnDisk(part)) ?? 0;
    if (start === size && size > 0) return;
    if (start < size) furthest = Math.max(furthest, start);
    const goOn = ranges && start > 0 && start < size;
    const answer = await ask(address, {
      ...asking,
      signal,
      silenceMs: patience.silenceMs,
      headers: { ...asking.headers, ...(goOn && { range: `bytes=${start}-` }) },
    });
    const status = answer.statusCode ?? 0;
    if (status >= 300) answer.destroy();
    if (goOn && status === 416) ranges = false;
    refuse(status, answer.headers, origin);
    // A server that knows no ranges sends everything again.
    const resumed = goOn && status === 206;
    if (!isFile(answer.headers, size - (resumed ? start : 0), resumed)) {
      answer.destroy();
      throw new Error(say('It sends something else than this file'));
    }
    if (start > 0 && !resumed) arrived(-start);
    let at = resumed ? start : 0;
    const line: { error?: Error } = {};
    const pieces = counted(answer, size - at, (bytes) => {
      at += bytes;
      // What comes again and again is no progress.
      if (at > furthest) progress();
      furthest = Math.max(furthest, at);
      arrived(bytes);
    });
    const untilBroken = untilError(pieces, (error) => (line.error = error));
    await pipeline(untilBroken, createWriteStream(part, { flags: resumed ? 'a' : 'w' }), { signal });
    if (line.error instanceof Surplus) await rm(part, { force: true });
    if (line.error) throw line.error;
    if ((await sizeOnDisk(part)) !== size) throw new Error(say('The server sent less than it had announced'));
  });
}

/** A page that says why there is no file must not take the place of what has arrived. Of a rest, only some may come. */
function isFile(headers: IncomingHttpHeaders, expected: number, isRest: boolean): boolean {
  if (headers['content-type']?.startsWith('text/html')) return false;
  const length = Number(headers['content-length'] ?? expected);
  return isRest ? length <= expected : length === expected;
}

/** Ends where a line breaks, so that all that came before is written. */
async function* untilError(pieces: AsyncIterable<Buffer>, hear: (error: Error) => void) {
  try {
    yield* pieces;
  } catch (error) {
    hear(error as Error);
  }
}

/** No server may fill the disk with more than it announced. */
async function* counted(answer: IncomingMessage, expected: number, hear: (bytes: number) => void) {
  let left = expected;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    left -= piece.length;
    if (left < 0) throw new Surplus(say('The server sent more than it had announced.'));
    yield piece;
    hear(piece.length);
  }
}
