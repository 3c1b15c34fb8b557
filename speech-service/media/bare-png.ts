const SIGNATURE_LENGTH = 8;
/** Length, name and checksum. */
const AROUND = 12;
/** Those that hold the picture. Texts and colour profiles beside them are packed, and may unpack to gigabytes. */
const PICTURE = new Set(['IHDR', 'PLTE', 'tRNS', 'IDAT', 'IEND']);

/** A PNG file with nothing but its picture. */
export function barePng(file: Buffer): Buffer {
  const parts = [file.subarray(0, SIGNATURE_LENGTH)];
  for (let at = SIGNATURE_LENGTH; at + AROUND <= file.length;) {
    const end = at + AROUND + file.readUInt32BE(at);
    const name = file.toString('latin1', at + 4, at + 8);
    if (PICTURE.has(name)) parts.push(file.subarray(at, end));
    if (name === 'IEND') break;
    at = end;
  }
  return Buffer.concat(parts);
}
