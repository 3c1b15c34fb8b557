import { chmod, mkdir, open, symlink, utimes, type FileHandle } from 'node:fs/promises';
import { join } from 'node:path';
import { totalSize, type ManifestEntry } from './manifest.ts';

/** As many as the runtime has threads for files. */
const AT_ONCE = 4;
const CHUNK_BYTES = 1 << 20;

export interface CopyWatch {
  /** Ends the copying within a moment, however large the file. */
  quit: AbortSignal;
  /** The part that is done, from 0 to 1. */
  progress: (share: number) => void;
}

/**
 * Copies a listed tree into an empty folder. Each file is on the disk, and has been read again and compared, before it
 * counts as copied: the original is going to be removed.
 */
export async function copyTree(
  source: string,
  target: string,
  entries: readonly ManifestEntry[],
  { quit, progress }: CopyWatch,
): Promise<void> {
  const inside = entries.filter(({ path }) => path !== '');
  const folders = entries.filter(({ kind }) => kind === 'directory');
  for (const { path } of folders) if (path) await mkdir(join(target, path), { mode: 0o700 });

  const all = totalSize(entries);
  let done = 0;
  const files = inside.filter(({ kind }) => kind === 'file').values();
  const failed = new AbortController();
  const ended = AbortSignal.any([quit, failed.signal]);
  const copyFiles = async () => {
    const buffers = [Buffer.allocUnsafe(CHUNK_BYTES), Buffer.allocUnsafe(CHUNK_BYTES)] as const;
    for (const entry of files) {
      ended.throwIfAborted();
      await copyFile(join(source, entry.path), join(target, entry.path), entry, buffers, (bytes) => {
        ended.throwIfAborted();
        // Each byte comes by twice: when it is copied and when it is compared.
        done += bytes / 2;
        progress(done / all);
      });
    }
  };
  await Promise.allSettled(Array.from({ length: AT_ONCE }, () => copyFiles().catch((error) => failed.abort(error))));
  ended.throwIfAborted();

  for (const { path, kind, link } of inside) if (kind === 'link') await symlink(link, join(target, path));
  for (const { path, mode, modified } of folders.toReversed()) {
    const folder = join(target, path);
    await flushFolder(folder);
    await chmod(folder, mode);
    await utimes(folder, modified, modified);
  }
}

async function copyFile(
  from: string,
  to: string,
  { mode, modified }: ManifestEntry,
  [original, copied]: readonly [Buffer, Buffer],
  step: (bytes: number) => void,
) {
  const source = await open(from);
  try {
    const copy = await open(to, 'wx+', 0o600);
    try {
      for await (const [bytes, at] of chunks(source, original)) {
        step(bytes);
        await writeWhole(copy, original.subarray(0, bytes), at);
      }
      await copy.datasync();
      let compared = 0;
      for await (const [bytes, at] of chunks(source, original)) {
        step(bytes);
        const { bytesRead } = await copy.read(copied, 0, CHUNK_BYTES, at);
        if (bytesRead !== bytes || original.compare(copied, 0, bytes, 0, bytes) !== 0) throw notTheSame();
        compared += bytes;
      }
      if ((await copy.stat()).size !== compared) throw notTheSame();
      await copy.chmod(mode);
      await copy.utimes(modified, modified);
    } finally {
      await copy.close();
    }
  } finally {
    await source.close();
  }
}

export const notTheSame = () => new Error('verification_failed');

async function* chunks(file: FileHandle, buffer: Buffer): AsyncGenerator<[bytes: number, at: number]> {
  for (let at = 0; ;) {
    const { bytesRead } = await file.read(buffer, 0, buffer.length, at);
    if (bytesRead === 0) return;
    yield [bytesRead, at];
    at += bytesRead;
  }
}

async function writeWhole(file: FileHandle, data: Buffer, at: number) {
  for (let written = 0; written < data.length;) {
    written += (await file.write(data, written, data.length - written, at + written)).bytesWritten;
  }
}

/** Puts the names in a folder on the disk, which is not done with the files that they name. */
export async function flushFolder(folder: string): Promise<void> {
  if (process.platform === 'win32') return;
  const handle = await open(folder);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}
