import type { ListPage } from '#shared/wire/list-page.ts';

const MOST = 500;

/** A part of a long list, from the place that the caller names. */
export function pageOf<T>(items: readonly T[], query: URLSearchParams): ListPage<T> {
  const whole = (name: string, usual: number) => {
    const value = Number(query.get(name) ?? usual);
    return Number.isSafeInteger(value) && value >= 0 ? value : usual;
  };
  const offset = whole('offset', 0);
  const limit = Math.min(whole('limit', MOST), MOST);
  return { items: items.slice(offset, offset + limit), offset, total: items.length };
}
