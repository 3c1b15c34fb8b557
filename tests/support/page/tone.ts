/*
 * Synthesises a mono 16-bit WAV clip in memory and gives out a blob URL for it, which works in the
 * document that made it until it is revoked.
 */
import { wavHeader } from '#shared/utils/wav-header.ts';

interface ToneOptions {
  seconds?: number;
  frequency?: number;
  sampleRate?: number;
}

/** The address of a WAV clip whose loudness rises and falls like speech. */
export function toneUrl({ seconds = 1, frequency = 220, sampleRate = 8000 }: ToneOptions = {}) {
  const count = Math.round(seconds * sampleRate);
  const header = wavHeader({ channels: 1, sampleRate, bits: 16, float: false }, 2 * count);
  const samples = Int16Array.from({ length: count }, (_, index) => {
    const time = index / sampleRate;
    // The factor stays between 0.15 and 0.95, so a sample reaches 15,200 at most and fits into 16
    // bits.
    const loudness = 0.15 + 0.8 * Math.abs(Math.sin(7 * time) * Math.sin(1.3 * time));
    return 16_000 * loudness * Math.sin(2 * Math.PI * frequency * time);
  });
  return URL.createObjectURL(new Blob([header, samples], { type: 'audio/wav' }));
}
