/*
 * Lists, removes and stars the takes of the store. Whatever goes out as a take passes through
 * present first. The handlers that change something wait for the store and then announce
 * generation_history; where a single take is not found, they refuse before announcing.
 */
import type { HistoryTake } from '#shared/wire/takes.ts';
import { flag } from '../http/fields.ts';
import { keptList } from '../http/reply.ts';
import { jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';
import type { Take } from '../state/takes.ts';

/**
 * Names each field instead of spreading the take, so a field added to Take stays inside until it
 * is listed here.
 */
const present = (take: Take): HistoryTake => ({
  id: take.id,
  text: take.text,
  mode: take.mode,
  language: take.language,
  instruct: take.instruct,
  profile_id: take.profile_id,
  seed: take.seed,
  created_at: take.created_at,
  duration_seconds: take.duration_seconds,
  generation_time: take.generation_time,
  audio_path: take.audio_path,
  starred: take.starred,
  design_recipe: take.design_recipe,
  source_name: take.source_name,
  video_path: take.video_path,
});

export const history = [
  route('GET /history', { summary: 'Every take, newest first', guests: true }, ({ service: { takes } }) =>
    keptList(takes.list.map(present), takes),
  ),

  route('DELETE /history', 'Remove every take', async ({ service }) => {
    // The ids are collected before the removal begins, so a take that arrives meanwhile is not
    // among them and stays.
    const removed = await service.takes.remove(service.takes.list.map(({ id }) => id));
    service.announce('generation_history');
    return { removed };
  }),

  route(
    'DELETE /history/{id}',
    { summary: 'Remove a take with its sound', guests: true },
    async ({ service, params: { id = '' } }) => {
      // The store tells how many it removed. Zero means the id was unknown, which spares a lookup
      // beforehand.
      if ((await service.takes.remove([id])) === 0) throw notFound('Take');
      service.announce('generation_history');
      return { removed: 1 };
    },
  ),

  jsonRoute(
    'PUT /history/{id}/starred',
    { summary: 'Star a take, or take the star away', guests: true },
    { starred: flag },
    async (call, { starred }) => {
      const take = await call.service.takes.star(call.params['id'] ?? '', starred);
      // The store gives back the changed take, or nothing for an unknown id.
      if (!take) throw notFound('Take');
      call.service.announce('generation_history');
      return present(take);
    },
  ),
];
