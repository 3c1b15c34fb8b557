/*
 * Reads a WAV in blocks of five seconds and appends each finished MP3 piece to a draft, so that
 * neither sound has to be held whole in memory.
 */
import { open } from 'node:fs/promises';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { say } from '../texts.ts';
import { mp3Pieces } from './mp3-pieces.ts';
import type { Mp3Rate } from './rates.ts';
import { SoundFile } from './sound-file.ts';

const MP3_BLOCK_S = 5;

function* samplesOf(sound: SoundFile) {
  for (const { samples } of sound.pieces(MP3_BLOCK_S)) yield samples;
}

/** Writes the MP3 of a WAV file. */
export async function encodeMp3({ from, to, kbps }: { from: string; to: string; kbps?: Mp3Rate }): Promise<void> {
  const encode = (sound: SoundFile) =>
    replaceWhole(to, async (draft) => {
      const { sampleRate, notes } = sound;
      const target = await open(draft, 'w');
      try {
        for await (const piece of mp3Pieces(samplesOf(sound), { sampleRate, notes, kbps }))
          await target.appendFile(piece);
      } finally {
        await target.close();
      }
      return true;
    });
  // For anything that is no WAV file `open` gives `undefined` without calling `encode`, so this
  // throws before a draft is begun.
  if (!(await SoundFile.open(from, encode))) throw new Error(say('The take is not a readable WAV file'));
}
