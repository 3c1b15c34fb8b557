import type { ListPage } from '#shared/wire/list-page.ts';

const MOST = 500;

interface Place {
  offset?: number | undefined;
  limit?: number | undefined;
}

/** A part of a long list, from the place that the caller names. */
export function pageOf<T>(items: readonly T[], place: Place): ListPage<T> {
  const whole = (value: number | undefined, usual: number) => (value !== undefined && value >= 0 ? value : usual);
  const offset = whole(place.offset, 0);
  const limit = Math.min(whole(place.limit, MOST), MOST);
  return { items: items.slice(offset, offset + limit), offset, total: items.length };
}
