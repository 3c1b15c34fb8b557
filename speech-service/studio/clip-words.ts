import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { spreadText } from '../hearing/spread-text.ts';
import { examine, plain, type Recording, transcribe } from './transcribe.ts';

/** What is said in a voice's clip. A take of this service knows its own words. */
export async function wordsOfClip(service: Service, recording: Recording): Promise<TranscriptionResult> {
  const { text, stretches, seconds } = await examine(service, recording);
  if (!text) return plain(await transcribe(service, recording));
  const whole = { start: stretches[0]?.start ?? 0, end: stretches.at(-1)?.end ?? seconds };
  const segments = spreadText(text, whole, stretches);
  return { text, language: commonCode('Auto', text) ?? '', duration_s: seconds, segments };
}
