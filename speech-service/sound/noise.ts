import { BINS, Spectrogram } from './spectrogram.ts';

/** Between words each part of the sound falls back to the noise alone: so many moments are that quiet. */
const QUIET_SHARE = 0.12;
/** Every so many moments are enough to tell. */
const LOOKED_AT = 4;
/** Noise swings around its usual strength. */
const MARGIN = 2.5;
/** What is left of it: a voice in dead silence sounds cut out. */
const LEFT = 0.12;
/** How slowly a part fades away, so that no stray tones are left ringing. */
const FADING = 0.75;

/** Takes away what sounds on all the time: fans, hum, hiss. */
export function removeNoise(samples: Float32Array): Float32Array {
  const sound = new Spectrogram(samples);
  const { frames, real, imaginary } = sound;
  const strengths = new Float32Array(Math.ceil(frames / LOOKED_AT));
  for (let bin = 0; bin < BINS; bin++) {
    for (let i = 0; i < strengths.length; i++) {
      const at = i * LOOKED_AT * BINS + bin;
      strengths[i] = Math.hypot(real[at]!, imaginary[at]!);
    }
    const noise = MARGIN * strengths.sort()[Math.floor(strengths.length * QUIET_SHARE)]!;
    let last = 1;
    for (let at = bin; at < real.length; at += BINS) {
      const strength = Math.hypot(real[at]!, imaginary[at]!) + 1e-9;
      const clear = Math.sqrt(Math.max(0, 1 - (noise / strength) ** 2));
      last = Math.max(LEFT, clear, last * FADING);
      real[at]! *= last;
      imaginary[at]! *= last;
    }
  }
  sound.synthesise();
  return sound.samples;
}
