import { open } from 'node:fs/promises';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import { type Bits, formatOf, wavFrame } from './wav.ts';

type Add = (samples: Uint8Array) => Promise<void>;

/** Writes one channel of sound piece by piece. How long it is stands at its beginning, and is known at its end. */
export async function writeWavPieces(
  path: string,
  { sampleRate, bits = 16 }: { sampleRate: number; bits?: Bits },
  write: (add: Add) => Promise<void>,
): Promise<void> {
  const file = await open(path, 'w');
  let length = 0;
  try {
    await write(async (samples) => {
      await file.write(samples, 0, samples.length, WAV_HEADER_SIZE + length);
      length += samples.length;
    });
    await file.write(wavFrame(formatOf(bits, sampleRate), length).header, 0, WAV_HEADER_SIZE, 0);
  } finally {
    await file.close();
  }
}
