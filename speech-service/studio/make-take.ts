import type { Service } from '../service.ts';
import type { Hear } from '../speech/recital.ts';
import { writeVoice } from '../speech/voice.ts';
import type { Take } from '../state/takes.ts';
import { speak, type Wish } from './studio.ts';

type About = Pick<Take, 'mode' | 'instruct' | 'profile_id' | 'seed' | 'design_recipe'> & {
  /** When the work on it began, by the clock of `performance`. */
  began: number;
};

/** Speaks a text and keeps it among the takes. Its sound can be heard while it is made. */
export async function makeTake(
  service: Service,
  wish: Wish,
  { began, ...about }: About,
  signal: AbortSignal,
  hear?: Hear,
): Promise<Take> {
  const { takes } = service;
  const id = takes.newId();
  const audio_path = `${id}.wav`;
  const said = { ...wish, speaker: about.profile_id ?? undefined };
  const { seconds, language } = await speak(service, said, takes.pathOf(audio_path), signal, hear);
  const take: Take = {
    ...about,
    id,
    text: wish.text,
    language,
    chosen_language: wish.language || 'Auto',
    created_at: Date.now() / 1000,
    duration_seconds: seconds,
    generation_time: (performance.now() - began) / 1000,
    audio_path,
    starred: false,
    voice: writeVoice(wish.voice),
  };
  await takes.add(take);
  service.announce('generation_history');
  return take;
}
