import { TEXT_NOTE } from './take-notes.ts';

/**
 * The text fields in front of an MP3 file, by which its voice is known again. Players show them to everybody who gets
 * the file.
 */

const UTF8 = 3;
const LONGEST_TITLE = 80;

/** Sizes are written seven bits to a byte. */
const size = (length: number) => Buffer.of(...[21, 14, 7, 0].map((shift) => (length >> shift) & 0x7f));

function frame(name: string, text: string) {
  const body = Buffer.concat([Buffer.of(UTF8), Buffer.from(text)]);
  return Buffer.concat([Buffer.from(name), size(body.length), Buffer.alloc(2), body]);
}

/** The first words of what is said. */
function titleOf(text: string) {
  const line = text.trim().replaceAll(/\s+/g, ' ');
  return line.length > LONGEST_TITLE ? `${line.slice(0, LONGEST_TITLE).replace(/\s\S*$/, '')}…` : line;
}

export function writeMp3Notes({ [TEXT_NOTE]: text = '', ...notes }: Record<string, string>) {
  const frames = Object.entries(notes).map(([name, note]) => frame('TXXX', `${name}\0${note}`));
  const title = titleOf(text);
  if (title) frames.unshift(frame('TIT2', title));
  const body = Buffer.concat(frames);
  return Buffer.concat([Buffer.from('ID3\x04\0\0', 'latin1'), size(body.length), body]);
}
