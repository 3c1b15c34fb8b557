/** To draw more of them takes gigabytes. */
export const MOST_POINTS = 100e6;

export interface PictureSize {
  type: 'png' | 'jpeg' | 'webp';
  width: number;
  height: number;
}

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
  if (start === PNG) return { type: 'png', width: view.getUint32(16), height: view.getUint32(20) };
  if (start === RIFF && view.getUint32(8) === WEBP) return { type: 'webp', ...webpSize(view) };
  return start >>> 8 === 0xffd8ff ? jpegSize(view) : undefined;
}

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
    if (isFrame) return { type: 'jpeg', width: view.getUint16(at + 7), height: view.getUint16(at + 5) };
    at += 2 + view.getUint16(at + 2);
  }
}
