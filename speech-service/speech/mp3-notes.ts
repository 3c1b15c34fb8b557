/** The text fields in front of an MP3 file, so that a take saved as MP3 is known again as well. */

const UTF8 = 3;

/** Sizes are written seven bits to a byte. */
const size = (length: number) => Buffer.of(...[21, 14, 7, 0].map((shift) => (length >> shift) & 0x7f));

export function writeMp3Notes(notes: Record<string, string>) {
  const frames = Object.entries(notes).map(([name, text]) => {
    const body = Buffer.concat([Buffer.of(UTF8), Buffer.from(`${name}\0${text}`)]);
    return Buffer.concat([Buffer.from('TXXX'), size(body.length), Buffer.alloc(2), body]);
  });
  const body = Buffer.concat(frames);
  return Buffer.concat([Buffer.from('ID3\x04\0\0', 'latin1'), size(body.length), body]);
}
