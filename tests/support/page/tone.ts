interface ToneOptions {
  seconds?: number;
  frequency?: number;
  sampleRate?: number;
}

/** The address of a WAV clip whose loudness rises and falls like speech. */
export function toneUrl({ seconds = 1, frequency = 220, sampleRate = 8000 }: ToneOptions = {}) {
  const count = Math.round(seconds * sampleRate);
  const header = new DataView(new ArrayBuffer(44));
  const text = (at: number, value: string) => new Uint8Array(header.buffer, at).set(new TextEncoder().encode(value));
  text(0, 'RIFF');
  header.setUint32(4, 36 + 2 * count, true);
  text(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, sampleRate, true);
  header.setUint32(28, 2 * sampleRate, true);
  header.setUint16(32, 2, true);
  header.setUint16(34, 16, true);
  text(36, 'data');
  header.setUint32(40, 2 * count, true);
  const samples = Int16Array.from({ length: count }, (_, index) => {
    const time = index / sampleRate;
    const loudness = 0.15 + 0.8 * Math.abs(Math.sin(7 * time) * Math.sin(1.3 * time));
    return 16_000 * loudness * Math.sin(2 * Math.PI * frequency * time);
  });
  return URL.createObjectURL(new Blob([header, samples], { type: 'audio/wav' }));
}
