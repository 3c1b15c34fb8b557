/** The form in which telephone networks carry sound: one byte for each sample, finer where it is quiet. */

const BIAS = 0x84;
const LOUDEST = 0x7fff - BIAS;

function encode(sample: number) {
  const size = Math.min(Math.abs(sample), LOUDEST) + BIAS;
  const range = 24 - Math.clz32(size);
  const step = (size >> (range + 3)) & 0x0f;
  return ~((sample < 0 ? 0x80 : 0) | (range << 4) | step) & 0xff;
}

function decode(code: number) {
  const [range, step] = [(~code >> 4) & 0x07, ~code & 0x0f];
  const size = (((step << 3) + BIAS) << range) - BIAS;
  return code & 0x80 ? size : -size;
}

const DECODED = Int16Array.from({ length: 256 }, (_, code) => decode(code));

export const toMuLaw = (samples: Int16Array): Uint8Array<ArrayBuffer> => Uint8Array.from(samples, encode);
export const fromMuLaw = (codes: Uint8Array): Int16Array<ArrayBuffer> =>
  Int16Array.from(codes, (code) => DECODED[code]!);
