import { constants } from 'node:fs';
import { copyFile, open } from 'node:fs/promises';
import { refusal } from '#shared/utils/known-failure.ts';
import type { ManifestEntry } from './manifest.ts';

const CHUNK_BYTES = 1 << 20;
/** The system's own way of copying is the fastest, but nothing ends it, not even the end of the application. */
const LARGE_BYTES = 64 << 20;

export interface CopyBuffers {
  original: Buffer;
  copied: Buffer;
}
export const copyBuffers = (): CopyBuffers => ({
  original: Buffer.allocUnsafe(CHUNK_BYTES),
  copied: Buffer.allocUnsafe(CHUNK_BYTES),
});

export const notTheSame = () => refusal('verification_failed');

/** Copies a file, then reads both and compares them. `step` hears of each byte twice, and may throw to end it. */
export async function copyProved(
  from: string,
  to: string,
  { size, mode, modified }: ManifestEntry,
  { original, copied }: CopyBuffers,
  step: (bytes: number) => void,
) {
  if (size > LARGE_BYTES) {
    await copyInSteps(from, to, mode, original, step);
  } else {
    await copyFile(from, to, constants.COPYFILE_EXCL);
    step(size);
  }
  const [source, copy] = await Promise.all([open(from), open(to)]);
  try {
    for (let at = 0; at < size; at += CHUNK_BYTES) {
      const bytes = Math.min(CHUNK_BYTES, size - at);
      const read = await Promise.all([source.read(original, 0, bytes, at), copy.read(copied, 0, bytes, at)]);
      if (read.some(({ bytesRead }) => bytesRead !== bytes)) throw notTheSame();
      if (original.compare(copied, 0, bytes, 0, bytes) !== 0) throw notTheSame();
      step(bytes);
    }
    await copy.utimes(modified, modified);
  } finally {
    await Promise.all([source.close(), copy.close()]);
  }
}

async function copyInSteps(from: string, to: string, mode: number, buffer: Buffer, step: (bytes: number) => void) {
  const source = await open(from);
  try {
    const copy = await open(to, 'wx', 0o600);
    try {
      for (let at = 0; ;) {
        const { bytesRead } = await source.read(buffer, 0, CHUNK_BYTES, at);
        if (bytesRead === 0) break;
        for (let written = 0; written < bytesRead;) {
          written += (await copy.write(buffer, written, bytesRead - written, at + written)).bytesWritten;
        }
        at += bytesRead;
        step(bytesRead);
      }
      await copy.chmod(mode);
    } finally {
      await copy.close();
    }
  } finally {
    await source.close();
  }
}
