/** The text fields in front of an MP3 file, so that a take saved as MP3 is known again as well. */

const UTF8 = 3;
const NAMES_END = 0;

/** Sizes are written seven bits to a byte. */
const size = (length: number) => Buffer.of(...[21, 14, 7, 0].map((shift) => (length >> shift) & 0x7f));
const readSize = (file: Buffer, at: number) =>
  [0, 1, 2, 3].reduce((sum, i) => (sum << 7) | ((file[at + i] ?? 0) & 0x7f), 0);

export function writeMp3Notes(notes: Record<string, string>) {
  const frames = Object.entries(notes).map(([name, text]) => {
    const body = Buffer.concat([Buffer.of(UTF8), Buffer.from(`${name}\0${text}`)]);
    return Buffer.concat([Buffer.from('TXXX'), size(body.length), Buffer.alloc(2), body]);
  });
  const body = Buffer.concat(frames);
  return Buffer.concat([Buffer.from('ID3\x04\0\0', 'latin1'), size(body.length), body]);
}

/** The notes, and where the sound begins. */
export function readMp3Notes(content: Uint8Array) {
  const file = Buffer.from(content.buffer, content.byteOffset, content.byteLength);
  const notes: Record<string, string> = {};
  if (file.toString('latin1', 0, 4) !== 'ID3\x04') return { notes, start: 0 };
  const start = Math.min(file.length, 10 + readSize(file, 6));
  for (let at = 10; at + 10 < start;) {
    const length = readSize(file, at + 4);
    const frame = file.subarray(at + 10, Math.min(start, at + 10 + length));
    const split = frame.indexOf(NAMES_END, 1);
    if (file.toString('latin1', at, at + 4) === 'TXXX' && frame[0] === UTF8 && split > 0)
      notes[frame.toString('utf8', 1, split)] = frame.toString('utf8', split + 1);
    at += 10 + length;
  }
  return { notes, start };
}
