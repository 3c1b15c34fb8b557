import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Stretch } from '../hearing/detector.ts';
import { languageOf } from '../speech/languages.ts';
import { readOut } from '../speech/reading/read-out.ts';
import { readableClip } from '../sound/readable-sound.ts';
import { readVoice, type Voice, writeVoice } from '../speech/voice.ts';
import { readableText } from './readable-text.ts';
import { examine } from './transcribe.ts';
import type { Profile } from './voices.ts';

/** What a clip says, where somebody has told it. */
export interface ClipWords {
  words: string | null | undefined;
  /** What the speaker speaks as a rule; the words may tell otherwise. */
  usualLanguage: string | undefined;
}

/** How long a speaker needs for known words tells the pace, which nothing else of a clip does. */
export async function withPace(
  service: Service,
  voice: Voice,
  stretches: readonly Stretch[],
  { words, usualLanguage }: ClipWords,
): Promise<Voice> {
  const language = words?.trim() && languageOf('Auto', words, usualLanguage)?.code;
  if (!words || !language) return { ...voice, rate: 1 };
  const said = await readableText(service, readOut(words, language), language);
  const seconds = stretches.reduce((sum, { start, end }) => sum + end - start, 0);
  return { ...voice, rate: await service.workshop.run('findPace', { words: said, language, seconds, voice }) };
}

/** A saved voice once its clip is known to say other words. */
export async function withTranscript(call: Call, profile: Profile, ref_text: string): Promise<Profile> {
  const { service, signal, folder } = call;
  const told = { ...profile, ref_text };
  const clip = profile.ref_audio_path && service.voices.pathOf(profile.ref_audio_path);
  const voice = readVoice(profile.voice);
  const isNew = ref_text.trim() !== (profile.ref_text ?? '').trim();
  if (!isNew || !voice || profile.kind !== 'clone' || !clip || !existsSync(clip)) return told;
  try {
    const path = await readableClip(clip, signal, { to: join(await folder(), 'clip.wav') });
    const { voice: own, stretches } = await examine(service, { path, signal });
    // A take of this service has told its pace already.
    if (own) return told;
    const transcript = { words: ref_text, usualLanguage: profile.language };
    return { ...told, voice: writeVoice(await withPace(service, voice, stretches, transcript)) };
  } catch (error) {
    // The words can be kept all the same.
    if (error instanceof Refusal) return told;
    throw error;
  }
}
