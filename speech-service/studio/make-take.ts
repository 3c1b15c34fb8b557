import type { Service } from '../service.ts';
import type { HearTake } from '../speech/recital.ts';
import { writeVoice } from '../speech/voice.ts';
import type { Take } from '../state/takes.ts';
import { inSeconds, withTimes } from '../state/work-times.ts';
import { speak, type Wish } from './studio.ts';

type About = Pick<
  Take,
  'mode' | 'instruct' | 'profile_id' | 'seed' | 'design_recipe' | 'by_program' | 'by_workflow'
> & {
  /** When the work on it began, by the clock of `performance`. */
  began: number;
};

/** Speaks a text and keeps it among the takes. Its sound can be heard while it is made. */
export const makeTake = (
  service: Service,
  wish: Wish,
  { began, ...about }: About,
  signal: AbortSignal,
  hear?: HearTake,
): Promise<Take> =>
  withTimes(async (spentOn) => {
    const { takes, journal } = service;
    const id = takes.newId();
    // Listening to a long recording of the voice takes longer than speaking like it.
    const preparing = performance.now() - began;
    const audio_path = `${id}.wav`;
    const said = { ...wish, speaker: about.profile_id ?? undefined };
    const note = (what: string) => {
      const [waiting, loading] = [spentOn('waiting'), spentOn('loading')];
      const rest = performance.now() - began - preparing - waiting - loading;
      journal.write(
        `Take ${id}: ${inSeconds(preparing)} preparing the voice, ${inSeconds(waiting)} waiting, ` +
          `${inSeconds(loading)} loading the model, ${inSeconds(rest)} ${what}`,
      );
    };
    const spoken = await speak(service, said, takes.pathOf(audio_path), signal, hear).catch((error: unknown) => {
      note(signal.aborted ? 'speaking until it was given up' : 'speaking until it failed');
      throw error;
    });
    // Whoever waited for others has no slow machine.
    const made = performance.now() - began - spentOn('waiting');
    const take: Take = {
      ...about,
      id,
      text: wish.text,
      language: spoken.language,
      chosen_language: wish.language || 'Auto',
      created_at: Date.now() / 1000,
      duration_seconds: spoken.seconds,
      generation_time: made / 1000,
      audio_path,
      starred: false,
      voice: writeVoice(wish.voice),
    };
    await takes.add(take);
    service.announce('generation_history');
    note(`speaking ${inSeconds(spoken.seconds * 1000)} in ${spoken.language}`);
    return take;
  });
