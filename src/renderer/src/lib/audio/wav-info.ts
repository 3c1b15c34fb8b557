export interface WavInfo {
  channels: number;
  /** In Hz. */
  sampleRate: number;
  bits: number;
  encoding: 'PCM' | 'float';
}

const PCM = 1;
const FLOAT = 3;
const EXTENSIBLE = 0xfffe;
/** Of the chunk's head: its name and the size of its body. */
const HEAD = 8;

function readFormat(chunk: DataView, size: number): WavInfo | null {
  if (size < 16 || HEAD + size > chunk.byteLength) return null;
  const given = chunk.getUint16(8, true);
  // The extensible form says "extensible" there and the real code further on.
  const code = given === EXTENSIBLE && size >= 40 ? chunk.getUint16(32, true) : given;
  const channels = chunk.getUint16(10, true);
  const sampleRate = chunk.getUint32(12, true);
  const bits = chunk.getUint16(22, true);
  if ((code !== PCM && code !== FLOAT) || !channels || !sampleRate || !bits) return null;
  return { channels, sampleRate, bits, encoding: code === FLOAT ? 'float' : 'PCM' };
}

/** The facts at the head of a WAV file, read without touching its sound; null when they aren't there. */
export function readWavInfo(buffer: ArrayBuffer): WavInfo | null {
  const file = new DataView(buffer);
  const text = (at: number) => String.fromCharCode(...new Uint8Array(buffer, at, 4));
  if (buffer.byteLength < 12 || text(0) !== 'RIFF' || text(8) !== 'WAVE') return null;
  for (let at = 12; at + HEAD <= buffer.byteLength;) {
    const size = file.getUint32(at + 4, true);
    if (text(at) === 'fmt ') return readFormat(new DataView(buffer, at), size);
    // A body of odd size is followed by one byte of padding.
    at += HEAD + size + (size % 2);
  }
  return null;
}

const HEAD_BYTES = 4096;

/** About how long a WAV file plays, told by its head and its size. */
export async function readWavSeconds(file: Blob): Promise<number | undefined> {
  const info = readWavInfo(await file.slice(0, HEAD_BYTES).arrayBuffer());
  return info ? file.size / ((info.sampleRate * info.channels * info.bits) / 8) : undefined;
}
