/*
 * Encodes a WAV file as a mono MP3, piece by piece, into a draft that `replaceWhole` is given for
 * the target path. The notes of the sound go in first, then the encoded pieces in order, then what
 * the encoder still holds.
 */
import { open } from 'node:fs/promises';
import { createMp3Encoder } from 'wasm-media-encoders';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { say } from '../texts.ts';
import { writeMp3Notes } from './mp3-notes.ts';
import type { Mp3Rate } from './rates.ts';
import { SoundFile } from './sound-file.ts';

const MP3_BLOCK_S = 5;

/** Writes the MP3 of a WAV file. */
export async function encodeMp3({ from, to, kbps = 128 }: { from: string; to: string; kbps?: Mp3Rate }): Promise<void> {
  const encoder = await createMp3Encoder();
  const encode = (sound: SoundFile) =>
    replaceWhole(to, async (draft) => {
      const { sampleRate } = sound;
      // The format knows no higher one.
      const outputSampleRate = sampleRate > 48_000 ? ({ outputSampleRate: 48_000 } as const) : {};
      // A 96 kHz sound is thus encoded at 48 kHz, while one of 44.1 kHz keeps its rate.
      encoder.configure({ channels: 1, sampleRate, bitrate: kbps, ...outputSampleRate });
      const target = await open(draft, 'w');
      try {
        await target.appendFile(writeMp3Notes(sound.notes));
        // The encoder hands out a view of its own memory, which the next call overwrites, hence
        // the copy.
        for (const { samples } of sound.pieces(MP3_BLOCK_S))
          await target.appendFile(Uint8Array.from(encoder.encode([samples])));
        // Frames still buffered come out only here, so this must follow the last piece and precede
        // the close.
        await target.appendFile(Uint8Array.from(encoder.finalize()));
      } finally {
        await target.close();
      }
      return true;
    });
  if (!(await SoundFile.open(from, encode))) throw new Error(say('The take is not a readable WAV file'));
}
