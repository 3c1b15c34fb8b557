import { clamp } from '#shared/utils/clamp.ts';
import type { Stretch } from './detector.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { writeSamples } from '../sound/wav.ts';
import { AROUND_S, withoutSpeech } from './without-speech.ts';

/** Speech begins a little before it is loud enough to be found, and fades away after. */
const EDGE_S = 0.12;
const FADE_S = 0.08;

export interface Piece extends Stretch {
  path: string;
  speech: readonly Stretch[];
}

/** One piece of a film's sound, in which people are hardly heard and music and noise go on. */
export const background = ({ path, start, end, speech }: Piece) =>
  SoundFile.open(path, (sound) => {
    const spoken = speech.filter((one) => one.start - EDGE_S - FADE_S < end && one.end + EDGE_S + FADE_S > start);
    if (spoken.length === 0) return writeSamples(sound.read(start, end), 16);
    const { sampleRate } = sound;
    const from = Math.max(0, start - AROUND_S);
    const heard = sound.read(from, end + AROUND_S);
    const quiet = withoutSpeech(heard, sampleRate, (since, until) =>
      speech.every((one) => one.end + EDGE_S < from + since || one.start - EDGE_S > from + until),
    );
    const first = Math.round((start - from) * sampleRate);
    const output = heard.subarray(first, first + Math.round(end * sampleRate) - Math.round(start * sampleRate));
    for (const one of spoken) {
      const edge = { start: one.start - EDGE_S, end: one.end + EDGE_S };
      const at = Math.max(0, Math.floor((edge.start - FADE_S - start) * sampleRate));
      const stop = Math.min(output.length, Math.ceil((edge.end + FADE_S - start) * sampleRate));
      for (let i = at; i < stop; i++) {
        const second = start + i / sampleRate;
        const inside = Math.min(second - edge.start, edge.end - second) / FADE_S;
        const share = clamp(inside + 1, 0, 1);
        // Where two stretches touch, the second finds the sound lowered already.
        const lowered = quiet[first + i]!;
        output[i] = output[i]! * (1 - share) + lowered * share;
      }
    }
    return writeSamples(output, 16);
  });
