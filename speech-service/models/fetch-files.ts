import { createWriteStream } from 'node:fs';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import type { Parcel } from '../hub/content.ts';
import type { Origin } from '../hub/source.ts';
import { type Asking, ask, askJson, ProxyFailure, UnknownProxy } from '../outside/outlet.ts';
import { replaceWhole, sync } from '../state/draft.ts';
import { digestOf, keepUsable, sizeOnDisk } from './leftovers.ts';
import { MANIFEST, type Manifest, PART, readManifest, sizeOf } from './manifest.ts';

/** Why a download ended, with the topic under which the application knows what to do. */
export class DownloadFailure extends Error {
  readonly topic: string | undefined;
  readonly retryAfter: number | undefined;

  constructor(message: string, topic?: string, retryAfter?: number) {
    super(message);
    this.topic = topic;
    this.retryAfter = retryAfter;
  }
}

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

/** Who has just pressed a button soon hears that nobody answers. A download that runs outlasts half a minute without a line. */
const TRIES = { first: 4, running: 8 };
const FIRST_PAUSE_MS = 250;
const USUAL_PAUSE_S = 30;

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
    if ((await digestOf(part, signal)) !== file.sha256) {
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
    return readManifest(value);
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

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code ?? '';
/** A connection may be forbidden, too. */
const isAboutFolder = (error: unknown) =>
  /^(ENOENT|ENOTDIR|EISDIR|EACCES|EROFS|EPERM|EIO|ENODEV|ENXIO|ESTALE)$/.test(codeOf(error)) &&
  (error as NodeJS.ErrnoException).syscall !== 'connect';
/** Trying again changes nothing about the disk, the proxy's kind or a certificate. */
const isLocal = (error: unknown) =>
  error instanceof UnknownProxy || isAboutFolder(error) || /^(ENOSPC|EDQUOT)$|CERT|SELF_SIGNED/.test(codeOf(error));

/** Why nothing can be kept: its disk isn't plugged in, or takes nothing. */
export const folderFailure = () =>
  new DownloadFailure('The models folder is missing or cannot be written.', 'AUDIO_IO_FAILED');

function explain(error: unknown) {
  const code = codeOf(error);
  const message = error instanceof Error ? error.message : String(error);
  if (error instanceof DownloadFailure) return error;
  if (error instanceof UnknownProxy) return new DownloadFailure(message, 'SOCKS_PROXY_SUPPORT_MISSING');
  if (error instanceof ProxyFailure) return new DownloadFailure(message, 'TLS_CONNECTION_DROPPED');
  if (code === 'ENOSPC' || code === 'EDQUOT') return new DownloadFailure('The disk is full.', 'DISK_SPACE_LOW');
  if (isAboutFolder(error)) return folderFailure();
  if (/CERT|SELF_SIGNED/.test(code)) return new DownloadFailure(message, 'SSL_HANDSHAKE_FAILURE');
  return new DownloadFailure(`The download server cannot be reached: ${message || code}`, 'HF_MIRROR_UNREACHABLE');
}

const unreachable = ({ mirror }: Origin) => (mirror ? 'HF_MIRROR_UNREACHABLE' : undefined);

/** A server may name the seconds of a pause, or its end. */
function pauseOf({ 'retry-after': wish = '' }: IncomingHttpHeaders) {
  const seconds = /^\d+$/.test(wish) ? Number(wish) : (Date.parse(wish) - Date.now()) / 1000;
  return seconds > 0 ? Math.ceil(seconds) : USUAL_PAUSE_S;
}

function refuse(status: number, headers: IncomingHttpHeaders, origin: Origin) {
  if (status === 200 || status === 206) return;
  if (status === 401 || status === 403)
    throw origin.mirror
      ? new DownloadFailure('This model needs an account, and a mirror is never told yours.', 'HF_MIRROR_GATED')
      : new DownloadFailure('The hub gives this model only to accounts with access to it.', 'HF_AUTH_FAILED');
  if (status === 404) throw new DownloadFailure('The download server does not have this model.', unreachable(origin));
  if (status === 407) throw new ProxyFailure('The proxy asks for a name and a password.');
  if (status === 429) throw new DownloadFailure('The hub asks for a pause.', undefined, pauseOf(headers));
  throw new Error(`The download server answered with status ${status}`);
}
