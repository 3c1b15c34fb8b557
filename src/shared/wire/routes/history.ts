/*
 * Lists the takes, removes one or all of them, and stars one.
 */
import { flag } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { HistoryTake } from '../takes.ts';

export const list = route('GET /history', {
  summary: 'Every take, newest first',
  guests: true,
  gives: gives<HistoryTake[]>(),
});

/**
 * Has no `guests` mark, unlike the removal of a single take.
 */
export const clear = route('DELETE /history', {
  summary: 'Remove every take',
  gives: gives<{ removed: number }>(),
});

export const remove = route('DELETE /history/{id}', {
  summary: 'Remove a take with its sound',
  guests: true,
  gives: gives<{ removed: number }>(),
});

/**
 * Sends the wanted state, not a toggle, so repeating the call asks for the same thing.
 */
export const star = route('PUT /history/{id}/starred', {
  summary: 'Star a take, or take the star away',
  guests: true,
  json: { starred: flag },
  gives: gives<HistoryTake>(),
});
