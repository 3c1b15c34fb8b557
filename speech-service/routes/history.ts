/*
 * Serves the stored takes over the routes of the generation history. Reading goes through present,
 * which picks the fields that leave the service one by one, so a field added to Take stays inside
 * until it is named there. The three changing routes first wait for the store and then announce
 * 'generation_history', so listeners are told after the change is done.
 */
import * as routes from '#shared/wire/routes/history.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { keptList } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import type { Take } from '../state/takes.ts';
import { say } from '../texts.ts';

const present = (take: Take): HistoryTake => ({
  id: take.id,
  text: take.text,
  mode: take.mode,
  language: take.language,
  chosen_language: take.chosen_language,
  instruct: take.instruct,
  profile_id: take.profile_id,
  seed: take.seed,
  created_at: take.created_at,
  duration_seconds: take.duration_seconds,
  generation_time: take.generation_time,
  audio_path: take.audio_path,
  starred: take.starred,
  by_program: take.by_program,
  by_workflow: take.by_workflow,
  design_recipe: take.design_recipe,
  source_name: take.source_name,
  video_path: take.video_path,
});

export const history = serve(routes, {
  list: ({ service: { takes } }) => keptList(takes.list.map(present), takes),

  clear: async ({ service }) => {
    // The ids are gathered before the removal starts, so a take that is added while it runs is not
    // among them.
    const removed = await service.takes.remove(service.takes.list.map(({ id }) => id));
    service.announce('generation_history');
    return { removed };
  },

  remove: async ({ service, params: { id } }) => {
    // The store returns how many takes it removed; zero means that the id was unknown, and then
    // nothing is announced.
    if ((await service.takes.remove([id])) === 0) throw notFound(say('Take not found'));
    service.announce('generation_history');
    return { removed: 1 };
  },

  star: async ({ service, params: { id } }, { starred }) => {
    const take = await service.takes.star(id, starred);
    if (!take) throw notFound(say('Take not found'));
    service.announce('generation_history');
    return present(take);
  },
});
