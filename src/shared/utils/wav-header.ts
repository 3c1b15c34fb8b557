/**
 * Builds the fixed 44-byte start of a WAV file from a sample format and byte counts; the samples
 * themselves are never touched.
 */
export interface WavFormat {
  channels: number;
  sampleRate: number;
  bits: number;
  float: boolean;
}

export const WAV_HEADER_SIZE = 44;

/** What stands before the samples of a WAV file. Its lengths are in bytes; the rest is what follows the samples. */
export function wavHeader(
  { channels, sampleRate, bits, float }: WavFormat,
  length: number,
  rest = 0,
): Uint8Array<ArrayBuffer> {
  // Counts all but the first 8 bytes: 1000 bytes of samples with no rest give 1036.
  const size = WAV_HEADER_SIZE - 8 + length + rest;
  // setUint32 would silently wrap a larger number.
  if (size > 0xffff_ffff) throw new RangeError('This recording is too long for a WAV file');
  const header = new DataView(new ArrayBuffer(WAV_HEADER_SIZE));
  const bytes = new Uint8Array(header.buffer);
  const mark = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  // Bytes for one sample of every channel: stereo at 16 bits gives 4.
  const frame = (channels * bits) / 8;
  mark(0, 'RIFF');
  header.setUint32(4, size, true);
  mark(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, float ? 3 : 1, true);
  header.setUint16(22, channels, true);
  header.setUint32(24, sampleRate, true);
  header.setUint32(28, sampleRate * frame, true);
  header.setUint16(32, frame, true);
  header.setUint16(34, bits, true);
  mark(36, 'data');
  header.setUint32(40, length, true);
  return bytes;
}
