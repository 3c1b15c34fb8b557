/** The text of a file, whoever wrote it: by its byte-order mark, else UTF-8, UTF-16 or Windows-1252. */
export const decodeTextBytes = (bytes: Uint8Array): string =>
  // Asked for it whole, some Node.js versions take it for Latin-1, where the euro is missing.
  decodeUnicode(bytes) ?? new TextDecoder('windows-1252').decode(bytes, { stream: true });

/** The text of a file in UTF-8, UTF-16 or UTF-32; `undefined` when it is older. */
export function decodeUnicode(bytes: Uint8Array): string | undefined {
  const wideMark = WIDE_MARKS.find(({ mark }) => mark.every((byte, at) => bytes[at] === byte));
  if (wideMark) return decodeWide(bytes, wideMark.littleEndian);
  const marked = encodingOfMark(bytes);
  if (marked) return new TextDecoder(marked).decode(bytes);
  const start = bytes.subarray(0, SAMPLE);
  const zeros = start.filter((byte) => byte === 0).length;
  const wide = zeros > 0 ? strictly(byteOrderOf(start), bytes) : undefined;
  // Latin letters in UTF-16 are valid UTF-8 too, with a zero after each.
  if (wide !== undefined && zeros > start.length * MOST_ZEROS) return wide;
  return strictly('utf-8', bytes) ?? wide;
}

/** UTF-32, which no browser reads. */
const WIDE_MARKS = [
  { mark: [0, 0, 0xfe, 0xff], littleEndian: false },
  { mark: [0xff, 0xfe, 0, 0], littleEndian: true },
];

function decodeWide(bytes: Uint8Array, littleEndian: boolean): string {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const letters: string[] = [];
  for (let at = 4; at + 4 <= view.byteLength; at += 4) {
    const code = view.getUint32(at, littleEndian);
    letters.push(code <= 0x10ffff ? String.fromCodePoint(code) : '\uFFFD');
  }
  return letters.join('');
}

const SAMPLE = 2 ** 16;
const MOST_ZEROS = 0.05;

function encodingOfMark([first, second, third]: Uint8Array): string | undefined {
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'utf-8';
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  return undefined;
}

/** A script has many letters, but they share a few upper bytes. */
function byteOrderOf(bytes: Uint8Array) {
  const [even, odd] = [0, 1].map((side) => new Set(bytes.filter((_, at) => at % 2 === side)).size);
  return even! < odd! ? 'utf-16be' : 'utf-16le';
}

function strictly(encoding: string, bytes: Uint8Array): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}
