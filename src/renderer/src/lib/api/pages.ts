import { isRecord } from '#shared/utils/parse-record.ts';
import type { ListPage } from '#shared/wire/list-page.ts';
import { apiJson } from './client.ts';
import { notJson, unusableAnswer, usableEntries } from './usable-answer.ts';

export async function readListPage<Item, Page extends ListPage<Item> = ListPage<Item>>(
  path: string,
  query: URLSearchParams,
  texts: (keyof Item & string)[],
  signal?: AbortSignal,
): Promise<Page> {
  const answer = await apiJson<Page>(query.size > 0 ? `${path}?${query}` : path, signal && { signal }).catch(notJson);
  if (!isRecord(answer)) throw unusableAnswer();
  return { ...answer, items: usableEntries<Item>(answer.items, ...texts) };
}

/** Where the next page begins; none after the last one, or after one that brought nothing. */
export function nextOffset({ items, offset, total }: ListPage<unknown>): number | undefined {
  const next = offset + items.length;
  return items.length > 0 && next < total ? next : undefined;
}
