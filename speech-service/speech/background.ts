import type { Stretch } from './detector.ts';
import { SoundFile } from './sound-file.ts';
import { BINS, Spectrogram } from './spectrogram.ts';
import { clamp } from './voice.ts';
import { writeSamples } from './wav.ts';

/** What sounds behind speech is told by what sounds around it. */
const AROUND_S = 3;
/** Voices leave no frequency occupied for more than a part of the time; what sounds on longer is music or noise. */
const STEADY_SHARE = 0.3;
/** A note of music sounds on for longer than a vowel, and at one height. */
const NOTE_S = 0.35;
const NOTE_SHARE = 0.15;
const NOTE_MOMENTS = 12;
/** So many moments share one estimate, for which every fourth is enough. */
const MOMENTS = 48;
const LOOKED_AT = 4;
/** Speech that is left, since a voice that is cut out whole leaves a hole. */
const LEFT = 0.08;
/** Below and above these, in hertz, there is little speech, but the ground of music and its air. */
const SPEECH = { low: 90, high: 9000 };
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
    const quiet = withoutSpeech(heard, sampleRate);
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

function withoutSpeech(samples: Float32Array, sampleRate: number) {
  const sound = new Spectrogram(samples);
  const { frames, real, imaginary } = sound;
  const binOf = (hertz: number) => Math.round((hertz / sampleRate) * (BINS - 1) * 2);
  const reach = Math.round((AROUND_S * sampleRate) / ((BINS - 1) / 2));
  const note = Math.round((NOTE_S * sampleRate) / ((BINS - 1) / 2));
  let steady = 0;
  for (let bin = binOf(SPEECH.low); bin < Math.min(BINS, binOf(SPEECH.high)); bin++) {
    const strengthOf = (frame: number) =>
      Math.sqrt(real[frame * BINS + bin]! ** 2 + imaginary[frame * BINS + bin]! ** 2);
    const strengths = Float32Array.from({ length: Math.ceil(frames / LOOKED_AT) }, (_, i) => strengthOf(i * LOOKED_AT));
    const usual = (middle: number, around: number, share: number) => {
      const from = Math.max(0, Math.floor((middle - around) / LOOKED_AT));
      const near = strengths.slice(from, Math.ceil((middle + around) / LOOKED_AT)).sort();
      return near[Math.floor(near.length * share)] ?? 0;
    };
    let lasting = 0;
    for (let frame = 0; frame < frames; frame++) {
      if (frame % MOMENTS === 0) lasting = usual(frame + MOMENTS / 2, reach, STEADY_SHARE);
      if (frame % NOTE_MOMENTS === 0) steady = Math.max(lasting, usual(frame + NOTE_MOMENTS / 2, note, NOTE_SHARE));
      const gain = clamp((steady * 1.4) / (strengthOf(frame) + 1e-9), LEFT, 1);
      real[frame * BINS + bin]! *= gain;
      imaginary[frame * BINS + bin]! *= gain;
    }
  }
  sound.synthesise();
  return sound.samples;
}
