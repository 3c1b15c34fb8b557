/*
 * Finds the files of a ZIP archive through the directory at its end and unpacks each when it is
 * asked for. The directory is read once, and the returned function looks names up in it. All its
 * calls share one allowance of unpacked bytes, so a file that is read twice counts twice.
 */
import { inflateRawSync } from 'node:zlib';

const END = 0x06054b50;
const ENTRY = 0x02014b50;
const END_SIZE = 22;
const STORED = 0;
const DEFLATED = 8;
/** No book has so much text; a file made to fill the memory has. */
const MOST_CONTENT = 64 * 2 ** 20;
/** The end of an archive may be followed by a remark. */
const LONGEST_REMARK = 2 ** 16;

/** Reads single files out of an archive. */
export function openZip(archive: Buffer): ((name: string) => Buffer | undefined) | undefined {
  const places = readDirectory(archive);
  let left = MOST_CONTENT;
  return (
    places &&
    ((name) => {
      const place = places.get(name);
      if (!place) return undefined;
      const { at, length, method } = place;
      // The name and extra field before the content have their lengths in this header: 8 and 0 put
      // the content at `at + 38`.
      const start = at + 30 + archive.readUInt16LE(at + 26) + archive.readUInt16LE(at + 28);
      const content = archive.subarray(start, start + length);
      if (method !== STORED && method !== DEFLATED) return undefined;
      // zlib takes no limit below 1, so a spent allowance still passes 1 here and the check below
      // decides.
      const whole = method === STORED ? content : inflateRawSync(content, { maxOutputLength: Math.max(1, left) });
      left -= whole.length;
      if (left < 0) throw new Error('The archive holds too much');
      return whole;
    })
  );
}

function readDirectory(archive: Buffer) {
  let end = archive.length - END_SIZE;
  const first = Math.max(0, end - LONGEST_REMARK);
  while (end >= first && archive.readUInt32LE(end) !== END) end--;
  // Also met by an archive under 22 bytes, where `end` starts below zero and nothing is read.
  if (end < first) return undefined;
  const places = new Map<string, { at: number; length: number; method: number }>();
  let at = archive.readUInt32LE(end + 16);
  for (let left = archive.readUInt16LE(end + 10); left > 0 && archive.readUInt32LE(at) === ENTRY; left--) {
    const nameLength = archive.readUInt16LE(at + 28);
    places.set(archive.toString('utf8', at + 46, at + 46 + nameLength), {
      at: archive.readUInt32LE(at + 42),
      length: archive.readUInt32LE(at + 20),
      method: archive.readUInt16LE(at + 10),
    });
    at += 46 + nameLength + archive.readUInt16LE(at + 30) + archive.readUInt16LE(at + 32);
  }
  return places;
}
