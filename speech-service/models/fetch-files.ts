import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import type { Origin } from '../hub/source.ts';
import { type Asking, ask, askJson, ProxyFailure, UnknownProxy } from '../outside/outlet.ts';
import { replaceWhole } from '../state/draft.ts';
import { MANIFEST, type Manifest, manifestIn, PART, readManifest } from './manifest.ts';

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

export interface Fetching {
  id: string;
  folder: string;
  origin: Origin;
  asking: Asking;
  signal: AbortSignal;
  /** Called once it is known what will come, and before any of it does. */
  begin: (manifest: Manifest) => void;
  /** Bytes that have arrived; less than nothing when some must come again. */
  arrived: (bytes: number) => void;
}

/** Who has just pressed a button soon hears that nobody answers. A download that runs outlasts half a minute without a line. */
const TRIES = { first: 4, running: 8 };
const FIRST_PAUSE_MS = 250;

/** Fetches all files that are not there yet, each from where it stopped, and checks each against its digest. */
export async function fetchFiles(fetching: Fetching): Promise<void> {
  const { id, folder, signal, begin } = fetching;
  const manifest = await listFiles(fetching);
  const before = manifestIn(folder);
  await mkdir(folder, { recursive: true });
  // What was begun under another list fits this one no more.
  for (const { path, sha256 } of before?.files ?? [])
    if (!manifest.files.some((file) => file.path === path && file.sha256 === sha256)) await discard(folder, path);
  await replaceWhole(join(folder, MANIFEST), (draft) => writeFile(draft, JSON.stringify(manifest)));
  begin(manifest);
  for (const file of manifest.files) {
    const whole = join(folder, file.path);
    if ((await sizeOnDisk(whole)) === file.size) continue;
    await rm(whole, { force: true });
    await fetchFile(fetching, file);
    signal.throwIfAborted();
    if ((await digestOf(whole + PART, signal)) !== file.sha256) {
      await discard(folder, file.path);
      throw new DownloadFailure(`${file.path} of ${id} arrived damaged. Try again to fetch it anew.`);
    }
    await rename(whole + PART, whole);
  }
}

async function discard(folder: string, path: string) {
  for (const name of [path, path + PART]) await rm(join(folder, name), { force: true });
}

const sizeOnDisk = async (path: string) => (await stat(path).catch(() => undefined))?.size;

export async function listFiles({
  id,
  origin,
  asking,
  signal,
}: Pick<Fetching, 'id' | 'origin' | 'asking' | 'signal'>): Promise<Manifest> {
  const address = `${origin.url}/api/models/${id}`;
  const manifest = await stubbornly(TRIES.first, signal, async () => {
    const { status, value } = await askJson(address, { ...asking, signal });
    refuse(status, origin);
    return readManifest(value);
  });
  if (!manifest)
    throw new DownloadFailure(
      `${new URL(origin.url).host} does not offer ${id} in a form that can be used.`,
      unreachable(origin),
    );
  return manifest;
}

async function fetchFile(fetching: Fetching, { path, size }: Manifest['files'][number]) {
  const { id, folder, origin, asking, signal, arrived } = fetching;
  const part = join(folder, path + PART);
  await stubbornly(TRIES.running, signal, async (progress) => {
    const start = (await sizeOnDisk(part)) ?? 0;
    if (start === size && size > 0) return;
    // More than the whole file: something else has written there.
    if (start > size) await rm(part);
    const answer = await ask(`${origin.url}/${id}/files/${path}`, {
      ...asking,
      signal,
      headers: { ...asking.headers, ...(start > 0 && start < size && { range: `bytes=${start}-` }) },
    });
    if ((answer.statusCode ?? 0) >= 300) answer.destroy();
    refuse(answer.statusCode ?? 0, origin);
    // A server that knows no ranges sends everything again.
    const resumed = answer.statusCode === 206;
    if (start > 0 && !resumed) arrived(-start);
    await pipeline(
      counted(answer, resumed ? size - start : size, (bytes) => {
        progress();
        arrived(bytes);
      }),
      createWriteStream(part, { flags: resumed ? 'a' : 'w' }),
      { signal },
    );
    if ((await sizeOnDisk(part)) !== size) throw new Error('The server sent less than it had announced');
  });
}

/** No server may fill the disk with more than it announced. */
async function* counted(answer: IncomingMessage, expected: number, hear: (bytes: number) => void) {
  let left = expected;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    left -= piece.length;
    if (left < 0) throw new DownloadFailure('The server sent more than it had announced.');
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
/** Trying again changes nothing about the disk, the proxy's kind or a certificate. */
const isLocal = (error: unknown) =>
  error instanceof UnknownProxy || /^(ENOSPC|EACCES|EROFS|EPERM|EDQUOT)$|CERT|SELF_SIGNED/.test(codeOf(error));

function explain(error: unknown) {
  const code = codeOf(error);
  const message = error instanceof Error ? error.message : String(error);
  if (error instanceof DownloadFailure) return error;
  if (error instanceof UnknownProxy) return new DownloadFailure(message, 'SOCKS_PROXY_SUPPORT_MISSING');
  if (error instanceof ProxyFailure) return new DownloadFailure(message, 'TLS_CONNECTION_DROPPED');
  if (code === 'ENOSPC' || code === 'EDQUOT') return new DownloadFailure('The disk is full.', 'DISK_SPACE_LOW');
  if (/^(EACCES|EROFS|EPERM)$/.test(code)) return new DownloadFailure(message, 'AUDIO_IO_FAILED');
  if (/CERT|SELF_SIGNED/.test(code)) return new DownloadFailure(message, 'SSL_HANDSHAKE_FAILURE');
  return new DownloadFailure(`The download server cannot be reached: ${message || code}`, 'HF_MIRROR_UNREACHABLE');
}

const unreachable = ({ mirror }: Origin) => (mirror ? 'HF_MIRROR_UNREACHABLE' : undefined);

function refuse(status: number, origin: Origin) {
  if (status === 200 || status === 206) return;
  if (status === 401 || status === 403)
    throw origin.mirror
      ? new DownloadFailure('This model needs an account, and a mirror is never told yours.', 'HF_MIRROR_GATED')
      : new DownloadFailure('The hub gives this model only to accounts with access to it.', 'HF_AUTH_FAILED');
  if (status === 404) throw new DownloadFailure('The download server does not have this model.', unreachable(origin));
  if (status === 407) throw new ProxyFailure('The proxy asks for a name and a password.');
  if (status === 429) throw new DownloadFailure('The hub asks for a pause.', undefined, 30);
  throw new Error(`The download server answered with status ${status}`);
}

async function digestOf(path: string, signal: AbortSignal) {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash, { signal });
  return hash.digest('hex');
}
