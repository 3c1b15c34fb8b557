import { writeMp3Notes } from './mp3-notes.ts';
import type { Mp3Rate } from './rates.ts';

interface Kind {
  sampleRate: number;
  kbps?: Mp3Rate | undefined;
  notes: Record<string, string>;
}

/** The MP3 of one channel of sound, piece by piece as its samples come. */
export async function* mp3Pieces(
  sound: Iterable<Float32Array> | AsyncIterable<Float32Array>,
  { sampleRate, kbps = 128, notes }: Kind,
): AsyncGenerator<Uint8Array> {
  const { createMp3Encoder } = await import('wasm-media-encoders');
  const encoder = await createMp3Encoder();
  // The format knows no higher one.
  const outputSampleRate = sampleRate > 48_000 ? ({ outputSampleRate: 48_000 } as const) : {};
  encoder.configure({ channels: 1, sampleRate, bitrate: kbps, ...outputSampleRate });
  yield writeMp3Notes(notes);
  // The encoder writes its next piece over the last.
  for await (const samples of sound) yield Uint8Array.from(encoder.encode([samples]));
  yield Uint8Array.from(encoder.finalize());
}
