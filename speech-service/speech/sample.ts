import type { Service } from '../service.ts';
import type { Profile } from '../state/voices.ts';
import { speak } from './studio.ts';
import { designVoice, readVoice, type Voice } from './voice.ts';

const SAMPLE = 'This is how I sound. I am glad to meet you.';

/** The sound of a saved voice; a locked one keeps that of its take. */
export const voiceOfProfile = ({ voice, locked_voice, instruct, seed }: Profile): Voice =>
  readVoice(locked_voice ?? voice) ?? designVoice(instruct ?? '', seed ?? 0);

/** Lets a saved voice introduce itself. */
export function speakSample(service: Service, profile: Profile, path: string, signal: AbortSignal) {
  const { ref_text: text, language } = profile;
  return speak(
    service,
    { text: text || SAMPLE, language: text ? language : 'English', voice: voiceOfProfile(profile) },
    path,
    signal,
  );
}
