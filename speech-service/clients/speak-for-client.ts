import { randomInt } from 'node:crypto';
import type { Call } from '../http/route.ts';
import { inRank } from '../state/waiting-line.ts';
import { makeTake } from '../studio/make-take.ts';
import type { HearTake } from '../speech/recital.ts';
import { clientIdOf } from './client-id.ts';
import { voiceForClient } from './client-voice.ts';

export interface ClientWish {
  text: string;
  voice?: string | undefined;
  language?: string | undefined;
  speed?: number | undefined;
  /** How to speak, in words. */
  instruct?: string | undefined;
}

/**
 * Speaks for a program that is no part of the application. What it made stands among the takes like any other, and takes the
 * place of none that a person has made.
 */
export async function speakForClient({ service, headers, signal }: Call, wish: ClientWish, hear?: HearTake) {
  const { text, language, speed, instruct = '' } = wish;
  const began = performance.now();
  const { profile, voice } = await voiceForClient(service, clientIdOf(headers), wish.voice, instruct);
  const seed = randomInt(2 ** 31);
  const said = { text, language, usualLanguage: profile?.language, voice, speed, craft: { seed } };
  const about = { began, mode: 'clone', instruct, profile_id: profile?.id ?? null, seed, design_recipe: null } as const;
  const take = await inRank('program', () => makeTake(service, said, { ...about, by_program: true }, signal, hear));
  return { take, path: service.takes.pathOf(take.audio_path), voice: profile?.name };
}
