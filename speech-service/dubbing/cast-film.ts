import * as v from 'valibot';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { soundValues } from '#shared/utils/stored.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { SpokenLine } from '../hearing/spread-text.ts';
import { saySpeaker } from '../studio/say-speaker.ts';
import { tellApart } from '../studio/tell-apart.ts';
import { say } from '../texts.ts';
import type { Dub } from './dubs.ts';
import { SOUND } from './prepare.ts';

/** What each speaker's own voice sounds like, by its id. */
export const CAST = { name: 'cast.json', form: soundValues(v.string()) };
export type Cast = v.InferOutput<typeof CAST.form>;

/** Where in the film those were learnt that it didn't begin with. */
export const LEARNT = { name: 'learnt.json', form: soundValues(v.object({ start: v.number(), end: v.number() })) };

/** Who speaks when, as far as an engine has told them apart. */
const SPEAKERS = {
  name: 'speakers.json',
  form: v.object({
    /** The model that has done it. */
    by: v.string(),
    pieces: v.array(
      v.object({
        end: v.number(),
        turns: v.array(v.object({ start: v.number(), end: v.number(), speaker: v.number() })),
        voices: v.array(v.array(v.number())),
      }),
    ),
  }),
};

interface Wish {
  signal: AbortSignal;
  /** So many people speak, where somebody has told it. */
  speakers?: number | undefined;
  /** Is told how far the telling apart is, from 0 to 1. */
  progress?: (share: number) => void;
}

/** Tells the people of a film apart, learns their voices, and names who says each line. */
export async function castFilm(
  service: Service,
  dub: Dub,
  words: readonly SpokenLine[],
  { signal, speakers, progress }: Wish,
) {
  const path = dub.pathOf(SOUND);
  const toldApart = await tellApart(service, path, {
    signal,
    speakers,
    kept: dub.read(SPEAKERS),
    async keep(told) {
      await dub.write(SPEAKERS, told);
      if (dub.facts.seconds) progress?.(told.pieces.at(-1)!.end / dub.facts.seconds);
    },
  });
  const heard = await service.workshop.run('hearFilm', { path, words, speakers, toldApart }, signal);
  if (!heard) throw damagedSound();
  const names = heard.voices.map((_, speaker) => saySpeaker(speaker));
  const cast: Cast = Object.fromEntries(heard.voices.map((voice, speaker) => [autoProfileId(names[speaker]!), voice]));
  await dub.file(CAST).change(() => cast);
  if (dub.has(LEARNT.name)) await dub.file(LEARNT).change(() => ({}));
  return {
    segments: heard.lines.map(({ speaker, ...line }, at) => ({
      id: String(at + 1),
      ...line,
      start: toThousandths(line.start),
      end: toThousandths(line.end),
      text_original: line.text,
      speaker_id: names[speaker]!,
    })),
    cast_sources: Object.fromEntries(names.map((name) => [name, { profile_id: autoProfileId(name) }])),
  };
}

export const damagedSound = () => new Refusal(409, say('The sound of this video is damaged. Choose the video again'));
