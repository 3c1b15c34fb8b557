/*
 * Loads one file of a release into a folder and returns it only if size and SHA-512 match the
 * manifest. A whole file from an earlier download is reused without asking the provider. Otherwise
 * the folder is emptied, and the bytes are counted and hashed on their way to the disk.
 */
import { createHash } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '#node/files/replace-file.ts';
import type { FeedProvider } from './feed-provider.ts';
import { isWhole, type LoadedFile } from './loaded-file.ts';
import type { UpdateFile } from './manifest.ts';
import { updateInfoFile } from './pending-update.ts';

/**
 * 64 bytes in base64: 63 of them fill 84 characters, and the last one takes two more and `==`.
 */
const SHA512 = /^[A-Za-z0-9+/]{86}==$/;

export interface DownloadOptions {
  provider: FeedProvider;
  file: UpdateFile;
  folder: string;
  signal: AbortSignal;
  onBytes: (received: number, total: number) => void;
}

/**
 * Brings an update into the folder. Nothing stands there that isn't exactly what the release's
 * manifest has announced.
 */
export async function downloadUpdate({
  provider,
  file,
  folder,
  signal,
  onBytes,
}: DownloadOptions): Promise<LoadedFile> {
  const { url: name, size, sha512 } = file;
  // Checked before anything is touched, so a manifest without usable values leaves the folder as
  // it was.
  if (!sha512 || !SHA512.test(sha512) || !Number.isSafeInteger(size) || !(size! > 0)) {
    throw new Error(`The release names no checksum and size for ${name}: it can't be verified`);
  }
  const path = join(folder, name);
  const loaded = { path, size: size!, sha512 };
  // One that was loaded before and not installed is still good.
  if (await isWhole(loaded)) return loaded;

  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const hash = createHash('sha512');
  let transferred = 0;
  async function* verified(answer: AsyncIterable<Buffer>) {
    for await (const bytes of answer) {
      transferred += bytes.length;
      // Stops at the first chunk beyond the announced size, so an endless answer can't fill the
      // disk; the size check below then throws.
      if (transferred > size!) break;
      hash.update(bytes);
      onBytes(transferred, size!);
      yield bytes;
    }
    if (transferred !== size) throw new Error(`${name} failed verification: it doesn't have its ${size} bytes`);
    if (hash.digest('base64') !== sha512) throw new Error(`${name} failed verification: its checksum is another one`);
  }
  await updateInfoFile(folder).write({ fileName: name, sha512 });
  await provider.get(name, signal, (answer) => replaceFile(path, verified(answer), { mode: 0o755 }));
  return loaded;
}
