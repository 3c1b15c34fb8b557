/*
 * Sums up how the service has been used. Totals, days, modes and languages come from countTakes,
 * which is given the counts of removed takes as well as the present list. Voices, dubs and starred
 * takes are counted from what is there now.
 */
import * as routes from '#shared/wire/routes/stats.ts';
import type { UsageCount, UsageSummary } from '#shared/wire/usage.ts';
import { serve } from '../http/serve.ts';
import type { Service } from '../service.ts';
import { countTakes, type TakeCount } from '../state/removed-takes.ts';
import { DEMO_ID } from '../studio/voices.ts';

const sumOf = (counts: readonly TakeCount[], part: 'count' | 'audio_seconds') =>
  counts.reduce((sum, row) => sum + row[part], 0);

/** The most frequent first. */
function countBy(counts: readonly TakeCount[], part: 'mode' | 'language'): UsageCount[] {
  const sums = new Map<string, number>();
  // Rows with an empty mode or language are skipped, so these sums can stay below the total. Rows
  // of en 2, de 5 and en 1 give de 5, then en 3.
  for (const row of counts) if (row[part]) sums.set(row[part], (sums.get(row[part]) ?? 0) + row.count);
  return [...sums].map(([name, count]) => ({ name, count })).sort((one, other) => other.count - one.count);
}

function countUsage({ takes, voices, projects }: Service): UsageSummary {
  const counts = countTakes(takes.removed.counts, takes.list);
  return {
    takes: sumOf(counts, 'count'),
    first_at: counts.length > 0 ? Math.min(...counts.map(({ first_at }) => first_at)) : null,
    audio_seconds: sumOf(counts, 'audio_seconds'),
    voices: voices.list.filter(({ id }) => id !== DEMO_ID).length,
    active_days: new Set(counts.map(({ day }) => day)).size,
    dubs: projects.list.length,
    starred: takes.list.filter(({ starred }) => starred).length,
    by_mode: countBy(counts, 'mode'),
    by_language: countBy(counts, 'language'),
  };
}

export const stats = serve(routes, { usage: ({ service }) => countUsage(service) });
