import * as v from 'valibot';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { soundValues } from '#shared/utils/stored.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { SpokenLine } from '../speech/spread-text.ts';
import type { Dub } from './dubs.ts';
import { SOUND } from './prepare.ts';

/** What each speaker's own voice sounds like, by its id. */
export const CAST = { name: 'cast.json', form: soundValues(v.string()) };
export type Cast = v.InferOutput<typeof CAST.form>;

interface Wish {
  signal: AbortSignal;
  /** So many people speak, where somebody has told it. */
  speakers?: number | undefined;
}

/** Tells the people of a film apart, learns their voices, and names who says each line. */
export async function castFilm(service: Service, dub: Dub, words: readonly SpokenLine[], { signal, speakers }: Wish) {
  const heard = await service.workshop.run('hearFilm', { path: dub.pathOf(SOUND), words, speakers }, signal);
  if (!heard) throw damagedSound();
  const names = heard.voices.map((_, speaker) => `Speaker ${speaker + 1}`);
  const cast: Cast = Object.fromEntries(heard.voices.map((voice, speaker) => [autoProfileId(names[speaker]!), voice]));
  await dub.change(CAST, () => cast);
  return {
    segments: heard.lines.map(({ speaker, ...line }, at) => ({
      id: String(at + 1),
      ...line,
      start: round(line.start),
      end: round(line.end),
      text_original: line.text,
      speaker_id: names[speaker]!,
    })),
    cast_sources: Object.fromEntries(names.map((name) => [name, { profile_id: autoProfileId(name) }])),
  };
}

export const damagedSound = () => new Refusal(409, 'The sound of this film is damaged. Choose the film again');

const round = (second: number) => Math.round(second * 1000) / 1000;
