import { resample } from '#shared/utils/resample.ts';
import { speakEnglish } from './english.ts';
import { OUTPUT_RATE } from './rates.ts';
import { synthesize } from './synthesizer.ts';
import type { Voice } from './voice.ts';

export interface Saying {
  text: string;
  language: string;
  voice: Voice;
  speed: number;
  /** Whether English is spoken with the voices of recorded people. Work that began without them ends without them. */
  recorded: boolean;
  seed?: number;
}

/** One stretch of text, before anything is done to its sound. */
export async function say({ text, language, voice, speed, recorded, seed }: Saying) {
  const accent = voice.accent ?? language;
  const english =
    recorded && accent.startsWith('en') ? await speakEnglish(text, { ...voice, accent }, speed) : undefined;
  if (english) return { ...english, isRecorded: true };
  const { samples, sampleRate } = await synthesize(text, accent, voice, speed, seed);
  return { samples: resample(samples, sampleRate, OUTPUT_RATE), colour: voice.colour, hisses: 0, isRecorded: false };
}
