import { resample } from '#shared/utils/resample.ts';
import { speakEnglish } from './by-language/english.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { synthesize } from './synthesizer.ts';
import type { Voice } from './voice.ts';

export interface Stretch {
  text: string;
  language: string;
  voice: Voice;
  speed: number;
  /** Whether English is spoken with the voices of recorded people. Work that began without them ends without them. */
  recorded: boolean;
  seed?: number;
}

/** In any other language an accent would read its own letters: British says nothing of Thai ones but their numbers. */
const isOf = (accent: string, language: string) => accent.split('-')[0] === language.split('-')[0];

/** One stretch of text, before anything is done to its sound. */
export async function speakStretch({ text, language, voice, speed, recorded, seed }: Stretch) {
  const accent = voice.accent && isOf(voice.accent, language) ? voice.accent : language;
  const english =
    recorded && accent.startsWith('en') ? await speakEnglish(text, { ...voice, accent }, speed) : undefined;
  if (english) return { ...english, isRecorded: true };
  const { samples, sampleRate } = await synthesize(text, accent, voice, speed, seed);
  return { samples: resample(samples, sampleRate, OUTPUT_RATE), colour: voice.colour, hisses: 0, isRecorded: false };
}
