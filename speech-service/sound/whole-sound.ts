import { open } from 'node:fs/promises';
import { WAV_HEADER_SIZE, wavHeader } from '#shared/utils/wav-header.ts';
import { OUTPUT_RATE } from './rates.ts';
import { formatOf } from './wav.ts';

/**
 * Whether a WAV file that was written here is as long as its beginning says. What a broken disk has cut off would otherwise
 * be used again for ever.
 */
export async function isWholeSound(path: string, format = formatOf(16, OUTPUT_RATE)): Promise<boolean> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const { buffer: head, bytesRead } = await file.read(Buffer.alloc(WAV_HEADER_SIZE), 0, WAV_HEADER_SIZE, 0);
    if (bytesRead < WAV_HEADER_SIZE) return false;
    const length = head.readUInt32LE(WAV_HEADER_SIZE - 4);
    const rest = size - WAV_HEADER_SIZE - length;
    return length > 0 && rest >= 0 && head.equals(wavHeader(format, length, rest));
  } finally {
    await file.close();
  }
}
