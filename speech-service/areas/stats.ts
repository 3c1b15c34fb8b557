/*
 * Counts up takes, voices and dubs in one answer, worked out from their lists at each request.
 */
import { route } from '../http/route.ts';
import type { Take } from '../state/takes.ts';

/** The most frequent first. */
function countBy(takes: readonly Take[], nameOf: (take: Take) => string) {
  // A Map keeps names in the order they first came, and the sort is stable, so names with equal
  // counts stay in that order.
  const counts = new Map<string, number>();
  for (const take of takes) counts.set(nameOf(take), (counts.get(nameOf(take)) ?? 0) + 1);
  return [...counts].map(([name, count]) => ({ name, count })).sort((one, other) => other.count - one.count);
}

export const stats = [
  route('GET /stats/usage', 'What somebody has made here, counted', ({ service: { takes, voices, projects } }) => {
    // The first take is read from the end, so the list has to run from newest to oldest. Its times
    // are in seconds, and active days are those of the local time zone.
    const { list } = takes;
    return {
      takes: list.length,
      first_at: list.at(-1)?.created_at ?? null,
      audio_seconds: list.reduce((sum, { duration_seconds }) => sum + duration_seconds, 0),
      voices: voices.list.length,
      active_days: new Set(list.map(({ created_at }) => new Date(created_at * 1000).toDateString())).size,
      dubs: projects.list.length,
      starred: list.filter(({ starred }) => starred).length,
      by_mode: countBy(list, ({ mode }) => mode),
      by_language: countBy(
        list.filter(({ language }) => language),
        ({ language }) => language,
      ),
    };
  }),
];
