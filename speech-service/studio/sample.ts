import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import { instructToVdStates } from '#shared/utils/voice-attributes.ts';
import { requireEngine } from '../engines/catalogue.ts';
import type { Service } from '../service.ts';
import { designVoice, redesign, restyle } from '../speech/designed-voice.ts';
import { readVoice, type Voice } from '../speech/voice.ts';
import { speak } from './studio.ts';
import type { Profile } from './voices.ts';

/** What a voice says of itself in each language that ready-made voices speak. */
export const SAMPLES: Record<string, string> & { English: string } = {
  English: 'This is how I sound. I am glad to meet you.',
  Spanish: 'Así suena mi voz. Me alegro de conocerte.',
  French: 'Voici comment je parle. Ravi de faire votre connaissance.',
  German: 'So klingt meine Stimme. Schön, dich kennenzulernen.',
  Italian: 'Questa è la mia voce. Sono felice di conoscerti.',
  Portuguese: 'É assim que eu falo. Tenho muito prazer em te conhecer.',
  Russian: 'Вот так звучит мой голос. Рад знакомству.',
  Chinese: '这就是我的声音。很高兴认识你。',
  Japanese: 'これが私の声です。お会いできてうれしいです。',
  Korean: '이것이 제 목소리입니다. 만나서 반갑습니다.',
  Hindi: 'मेरी आवाज़ ऐसी है। आपसे मिलकर खुशी हुई।',
};

/** The sound of a saved voice; a locked one keeps that of its take. */
export const voiceOfProfile = ({ voice, locked_voice, instruct, seed }: Profile): Voice =>
  readVoice(locked_voice ?? voice) ?? designVoice(instructToVdStates(instruct ?? ''), seed ?? 0);

/** The same, speaking in the manner that is wished for. */
export async function styledVoice(profile: Profile, instruct: string): Promise<Voice> {
  const saved = voiceOfProfile(profile);
  if (profile.kind === 'clone') return restyle(saved, instruct);
  return profile.is_locked ? saved : ((await redesign(profile, instruct)) ?? saved);
}

/** Lets a saved voice introduce itself. It keeps that recording, whichever engine is chosen. */
export function speakSample(service: Service, profile: Profile, path: string, signal: AbortSignal) {
  const { ref_text: text, language } = profile;
  const sample = SAMPLES[language];
  const said = text ? { text, language } : { text: sample ?? SAMPLES.English, language: sample ? language : 'English' };
  const engine = requireEngine(FIRST_ENGINE);
  return speak(service, { ...said, engine, voice: voiceOfProfile(profile) }, path, signal);
}
