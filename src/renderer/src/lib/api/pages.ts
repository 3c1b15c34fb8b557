/*
 * Reads one page of a list route and works out where the following page begins. `nextOffset` takes
 * a page as `readListPage` returns it.
 */
import type { ListPage } from '#shared/wire/list-page.ts';
import type { AnswerOf, AskedOf, RouteRow } from '#shared/wire/route.ts';
import { apiJson } from './client.ts';
import { notJson, usableEntries } from './usable-answer.ts';

type PageRow = RouteRow<ListPage<unknown>>;
type ItemOf<Row> = AnswerOf<Row> extends ListPage<infer Item> ? Item : never;

export async function readListPage<Row extends PageRow>(
  row: Row,
  query: AskedOf<Row>['query'],
  texts: (keyof ItemOf<Row> & string)[],
  signal?: AbortSignal,
): Promise<AnswerOf<Row>> {
  const answer = await apiJson(row as RouteRow, { query, signal } as never).catch(notJson);
  const page = answer as Partial<ListPage<unknown>> | null;
  return { ...page, items: usableEntries<ItemOf<Row>>(page?.items, ...texts) } as AnswerOf<Row>;
}

/** Where the next page begins; none after the last one, or after one that brought nothing. */
export function nextOffset({ items, offset, total }: ListPage<unknown>): number | undefined {
  // With offset 40, 20 items and a total of 100 the next page begins at 60. With offset 80 the sum
  // is 100, which isn't below the total, so there is none.
  const next = offset + items.length;
  return items.length > 0 && next < total ? next : undefined;
}
