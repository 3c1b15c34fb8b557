import { createReadStream, createWriteStream } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { Refusal } from '../refusal.ts';

/** A file in an archive that anybody may have made. */
export interface Packed {
  size: number;
  sum: number;
  /** Where its content begins. */
  at: number;
}

const LOCAL = 0x04034b50;
const ENTRY = 0x02014b50;
const END = 0x06054b50;
const [LOCAL_SIZE, ENTRY_SIZE, END_SIZE] = [30, 46, 22];
const UTF8_NAMES = 0x800;
const STORED = 0;
const LONGEST_NAME = 100;

export const damaged = (): Refusal =>
  new Refusal(422, 'This is not a project bundle, or it is damaged. Save it again on the other device');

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
    const end = await readAt(file, size - END_SIZE, END_SIZE);
    const [count, length, start] = [end.readUInt16LE(10), end.readUInt32LE(12), end.readUInt32LE(16)];
    const isWhole = end.readUInt32LE(0) === END && start + length + END_SIZE === size;
    if (!isWhole || length > count * (ENTRY_SIZE + LONGEST_NAME)) throw damaged();
    const directory = await readAt(file, start, length);
    const files = new Map<string, Packed>();
    let at = 0;
    let next = 0;
    for (let left = count; left > 0; left--) {
      if (at + ENTRY_SIZE > length || directory.readUInt32LE(at) !== ENTRY) throw damaged();
      const entry = directory.subarray(at);
      const nameLength = entry.readUInt16LE(28);
      const title = entry.subarray(ENTRY_SIZE, ENTRY_SIZE + nameLength);
      const [packed, full] = [entry.readUInt32LE(20), entry.readUInt32LE(24)];
      const isPlain = entry.readUInt16LE(8) === UTF8_NAMES && entry.readUInt16LE(10) === STORED && packed === full;
      const isNext = entry.readUInt32LE(42) === next && next + LOCAL_SIZE + nameLength + full <= start;
      const name = title.toString('utf8');
      if (!isPlain || !isNext || !isKnown(name) || files.has(name)) throw damaged();
      const local = await readAt(file, next, LOCAL_SIZE + nameLength);
      const isSame = local.readUInt32LE(0) === LOCAL && local.readUInt16LE(28) === 0;
      if (!isSame || !local.subarray(LOCAL_SIZE).equals(title)) throw damaged();
      next += local.length;
      files.set(name, { size: full, sum: entry.readUInt32LE(16), at: next });
      next += full;
      at += ENTRY_SIZE + nameLength;
    }
    if (at !== length || next !== start) throw damaged();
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
