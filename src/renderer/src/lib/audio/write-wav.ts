const HEADER_BYTES = 44;

/** One channel of samples from -1 to 1 as a 16-bit recording. */
export function writeWav(samples: Float32Array, sampleRate: number): Blob {
  const size = 2 * samples.length;
  const file = new DataView(new ArrayBuffer(HEADER_BYTES + size));
  const mark = (at: number, text: string) => new Uint8Array(file.buffer, at).set(new TextEncoder().encode(text));
  mark(0, 'RIFF');
  file.setUint32(4, HEADER_BYTES - 8 + size, true);
  mark(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, sampleRate, true);
  file.setUint32(28, 2 * sampleRate, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  mark(36, 'data');
  file.setUint32(40, size, true);
  samples.forEach((sample, place) =>
    file.setInt16(HEADER_BYTES + 2 * place, Math.round(0x7fff * Math.min(1, Math.max(-1, sample))), true),
  );
  return new Blob([file], { type: 'audio/wav' });
}
