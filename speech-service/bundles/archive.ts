import { createReadStream, createWriteStream } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { END_SIZE, readDirectory, readEnd, STORED } from '#node/zip/directory.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

/** A file in an archive that anybody may have made. */
export interface Packed {
  size: number;
  sum: number;
  /** Where its content begins. */
  at: number;
}

const LOCAL = 0x04034b50;
const LOCAL_SIZE = 30;
const UTF8_NAMES = 0x800;
/** More than any file that is known takes in the directory. */
const LONGEST_ENTRY = 146;

export const damaged = (): Refusal =>
  new Refusal(422, say('This is not a project bundle, or it is damaged. Save it again on the other device'));

async function readAt(file: FileHandle, at: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, at);
  if (bytesRead < length) throw damaged();
  return buffer;
}

/**
 * The files of an archive as `writeZip` makes them: unpacked, one behind the other, with nothing between or after them.
 * So none can grow, hide, or lie in another one, and a file that was cut has lost its end.
 */
export async function readArchive(path: string, isKnown: (name: string) => boolean): Promise<Map<string, Packed>> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (size < END_SIZE) throw damaged();
    const end = readEnd(await readAt(file, size - END_SIZE, END_SIZE));
    if (!end || end.start + end.length + END_SIZE !== size || end.length > end.count * LONGEST_ENTRY) throw damaged();
    const files = new Map<string, Packed>();
    let listed = 0;
    let next = 0;
    for (const entry of readDirectory(await readAt(file, end.start, end.length), end.count)) {
      const { title, flags, method, sum, packed, size: full, at, length, remarks } = entry;
      const isPlain = flags === UTF8_NAMES && method === STORED && packed === full && remarks === 0;
      const isNext = at === next && next + LOCAL_SIZE + title.length + full <= end.start;
      const name = title.toString('utf8');
      if (!isPlain || !isNext || !isKnown(name) || files.has(name)) throw damaged();
      const local = await readAt(file, next, LOCAL_SIZE + title.length);
      const isSame = local.readUInt32LE(0) === LOCAL && local.readUInt16LE(28) === 0;
      if (!isSame || !local.subarray(LOCAL_SIZE).equals(title)) throw damaged();
      next += local.length;
      files.set(name, { size: full, sum, at: next });
      next += full;
      listed += length;
    }
    if (files.size !== end.count || listed !== end.length || next !== end.start) throw damaged();
    return files;
  } finally {
    await file.close();
  }
}

/** Takes one file out, and refuses it when it isn't what was packed. */
export async function extract(archive: string, { at, size, sum }: Packed, to: string, signal: AbortSignal) {
  let found = 0;
  const check = async function* (pieces: AsyncIterable<Buffer>) {
    for await (const piece of pieces) {
      found = crc32(piece, found);
      yield piece;
    }
  };
  if (size === 0) throw damaged();
  const content = createReadStream(archive, { start: at, end: at + size - 1 });
  await pipeline(content, check, createWriteStream(to, { mode: 0o600 }), { signal });
  if (found !== sum) throw damaged();
}
