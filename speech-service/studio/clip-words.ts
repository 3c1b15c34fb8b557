import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { spreadText } from '../speech/spread-text.ts';
import { examine, type Recording, transcribe } from './transcribe.ts';

/** A cough or a laugh needs no words. */
const WORDLESS_S = 0.8;

type ClipWords = TranscriptionResult & { text: string; duration_s: number };

/** What is said in a voice's clip, all of it or nothing. A take of this service knows its own words. */
export async function wordsOfClip(service: Service, recording: Recording, spoken?: string): Promise<ClipWords> {
  const { text, stretches, seconds } = await examine(service, recording);
  if (text) {
    const whole = { start: stretches[0]?.start ?? 0, end: stretches.at(-1)?.end ?? seconds };
    const segments = spreadText(text, whole, stretches);
    return { text, language: commonCode(spoken, text) ?? '', duration_s: seconds, segments };
  }
  const heard = await transcribe(service, recording, spoken);
  const isWhole = heard.segments.every((line) => line.text || line.end - line.start < WORDLESS_S);
  return { ...heard, text: isWhole ? heard.text : '' };
}
