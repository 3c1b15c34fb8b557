import { inflateRawSync } from 'node:zlib';
import { DEFLATED, END_SIZE, type Listed, readDirectory, readEnd, STORED } from './directory.ts';

/** No book has so much text; a file made to fill the memory has. */
const MOST_CONTENT = 64 * 2 ** 20;
/** The end of an archive may be followed by a remark. */
const LONGEST_REMARK = 2 ** 16;

/** Reads single files out of an archive, whoever packed it. */
export function openZip(archive: Buffer): ((name: string) => Buffer | undefined) | undefined {
  const places = placesIn(archive);
  let left = MOST_CONTENT;
  return (
    places &&
    ((name) => {
      const place = places.get(name);
      if (!place) return undefined;
      const { at, packed, method } = place;
      const start = at + 30 + archive.readUInt16LE(at + 26) + archive.readUInt16LE(at + 28);
      const content = archive.subarray(start, start + packed);
      if (method !== STORED && method !== DEFLATED) return undefined;
      const whole = method === STORED ? content : inflateRawSync(content, { maxOutputLength: Math.max(1, left) });
      left -= whole.length;
      if (left < 0) throw new Error('The archive holds too much');
      return whole;
    })
  );
}

function placesIn(archive: Buffer): Map<string, Listed> | undefined {
  const last = archive.length - END_SIZE;
  for (let at = last; at >= Math.max(0, last - LONGEST_REMARK); at--) {
    const end = readEnd(archive.subarray(at));
    if (!end) continue;
    const listed = [...readDirectory(archive.subarray(end.start), end.count)];
    return new Map(listed.map((file) => [file.title.toString('utf8'), file]));
  }
  return undefined;
}
