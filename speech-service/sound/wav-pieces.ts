import { open } from 'node:fs/promises';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import { type Bits, formatOf, wavFrame } from './wav.ts';

type Add = (samples: Uint8Array) => Promise<void>;

interface Kind {
  sampleRate: number;
  bits?: Bits;
  notes?: Record<string, string>;
}

/**
 * Writes one channel of sound piece by piece. How long it is stands at its beginning, and is known at its end. Fails unless
 * all of it is on the disk.
 */
export async function writeWavPieces(
  path: string,
  { sampleRate, bits = 16, notes }: Kind,
  write: (add: Add) => Promise<void>,
): Promise<void> {
  const file = await open(path, 'w');
  let length = 0;
  try {
    await file.appendFile(new Uint8Array(WAV_HEADER_SIZE));
    await write(async (samples) => {
      // A disk that is nearly full takes a part of them, which `write` would not call an error.
      await file.appendFile(samples);
      length += samples.length;
    });
    const { header, tail } = wavFrame(formatOf(bits, sampleRate), length, notes);
    await file.appendFile(tail);
    await file.write(header, 0, header.length, 0);
  } finally {
    await file.close();
  }
}
