import { createReadStream } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { crc32 } from 'node:zlib';

export interface ZipEntry {
  name: string;
  path: string;
}

/** An archive of this kind cannot hold more. */
export const LARGEST_ZIP = 2 ** 32 - 2 ** 20;

const UTF8_NAMES = 0x800;
/** The first of January 1980: the earliest there is. */
const NO_DATE = 0x21;

/** Packs files as they are, since sound is hardly made smaller. */
export async function writeZip(to: string, entries: readonly ZipEntry[], signal: AbortSignal): Promise<void> {
  const target = await open(to, 'w');
  const directory: Buffer[] = [];
  let at = 0;
  const write = async (content: Uint8Array) => {
    await target.appendFile(content);
    at += content.length;
  };
  try {
    for (const { name, path } of entries) {
      const { size } = await stat(path);
      let sum = 0;
      for await (const piece of createReadStream(path, { signal }) as AsyncIterable<Buffer>) sum = crc32(piece, sum);
      const title = Buffer.from(name);
      // Version, flags, method, time, date, sum, packed and full size, length of name and of further fields.
      const facts = Buffer.alloc(26);
      facts.writeUInt16LE(20, 0);
      facts.writeUInt16LE(UTF8_NAMES, 2);
      facts.writeUInt16LE(NO_DATE, 8);
      facts.writeUInt32LE(sum, 10);
      facts.writeUInt32LE(size, 14);
      facts.writeUInt32LE(size, 18);
      facts.writeUInt16LE(title.length, 22);
      const place = Buffer.alloc(14);
      place.writeUInt32LE(at, 10);
      directory.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), facts, place, title);
      await write(Buffer.concat([Buffer.from('PK\x03\x04', 'latin1'), facts, title]));
      for await (const piece of createReadStream(path, { signal }) as AsyncIterable<Buffer>) await write(piece);
    }
    const start = at;
    await write(Buffer.concat(directory));
    const end = Buffer.alloc(22);
    end.write('PK\x05\x06', 'latin1');
    end.writeUInt16LE(entries.length, 8);
    end.writeUInt16LE(entries.length, 10);
    end.writeUInt32LE(at - start, 12);
    end.writeUInt32LE(start, 16);
    await write(end);
  } finally {
    await target.close();
  }
}
