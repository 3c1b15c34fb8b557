import type { Service } from '../service.ts';
import type { Hear } from '../speech/recital.ts';
import { writeVoice } from '../speech/voice.ts';
import type { Take } from '../state/takes.ts';
import { withTimes } from '../state/work-times.ts';
import { speak, type Wish } from './studio.ts';

type About = Pick<Take, 'mode' | 'instruct' | 'profile_id' | 'seed' | 'design_recipe' | 'by_program'> & {
  /** When the work on it began, by the clock of `performance`. */
  began: number;
};

const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;

/** Speaks a text and keeps it among the takes. Its sound can be heard while it is made. */
export const makeTake = (
  service: Service,
  wish: Wish,
  { began, ...about }: About,
  signal: AbortSignal,
  hear?: Hear,
): Promise<Take> =>
  withTimes(async (times) => {
    const { takes, journal } = service;
    const id = takes.newId();
    const audio_path = `${id}.wav`;
    const said = { ...wish, speaker: about.profile_id ?? undefined };
    const spoken = await speak(service, said, takes.pathOf(audio_path), signal, hear);
    // Whoever waited for others has no slow machine.
    const made = performance.now() - began - times.waiting;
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
    journal.write(
      `Take ${id}: ${seconds(times.waiting)} waiting, ${seconds(times.loading)} loading the model, ` +
        `${seconds(made - times.loading)} speaking ${seconds(spoken.seconds * 1000)} in ${spoken.language}`,
    );
    return take;
  });
