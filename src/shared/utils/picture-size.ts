const LONGEST_SIDE = 10_000;
/** What such a square takes in 8-bit colour. */
const MOST_BYTES = 4 * LONGEST_SIDE ** 2;

export interface PictureSize {
  type: 'png' | 'jpeg' | 'webp';
  width: number;
  height: number;
  /** Of each point, once the picture is unpacked. */
  bytes: number;
}

/** To draw it takes gigabytes, also when it is a very long line of few points. */
export const isTooLarge = ({ width, height, bytes }: PictureSize): boolean =>
  Math.max(width, height) > LONGEST_SIDE || width * height * bytes > MOST_BYTES;

/** What a picture claims to be, from its first bytes: a few hundred of them can stand for gigabytes of colour. */
export function pictureSize(bytes: Uint8Array): PictureSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  try {
    const size = sizeIn(view);
    return size && size.width > 0 && size.height > 0 ? size : undefined;
  } catch {
    // It ends too early.
    return undefined;
  }
}

const PNG = 0x89504e47;
const RIFF = 0x52494646;
const WEBP = 0x57454250;

function sizeIn(view: DataView): PictureSize | undefined {
  const start = view.getUint32(0);
  if (start === PNG)
    return { type: 'png', width: view.getUint32(16), height: view.getUint32(20), bytes: pngBytes(view) };
  if (start === RIFF && view.getUint32(8) === WEBP) return { type: 'webp', ...webpSize(view), bytes: 4 };
  return start >>> 8 === 0xffd8ff ? jpegSize(view) : undefined;
}

/** By its kind of colour: grey, colour, a palette, and the first two with transparency. */
const PNG_CHANNELS: Readonly<Record<number, number>> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };

const pngBytes = (view: DataView): number =>
  view.getUint8(24) === 16 ? 2 * (PNG_CHANNELS[view.getUint8(25)] ?? 4) : 4;

function webpSize(view: DataView) {
  const side = (at: number) => 1 + view.getUint16(at, true) + 2 ** 16 * view.getUint8(at + 2);
  const kind = view.getUint8(15);
  if (kind === 'X'.charCodeAt(0)) return { width: side(24), height: side(27) };
  if (kind !== 'L'.charCodeAt(0))
    return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
  const sides = view.getUint32(21, true);
  return { width: 1 + (sides & 0x3fff), height: 1 + ((sides >>> 14) & 0x3fff) };
}

/** The frame comes after any number of other segments, such as the camera's notes. */
function jpegSize(view: DataView): PictureSize {
  let at = 2;
  for (;;) {
    while (view.getUint8(at + 1) === 0xff) at++;
    const marker = view.getUint8(at + 1);
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { type: 'jpeg', width: view.getUint16(at + 7), height: view.getUint16(at + 5), bytes: 4 };
    at += 2 + view.getUint16(at + 2);
  }
}
