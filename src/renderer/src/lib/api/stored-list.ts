import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { SET_ASIDE_HEADER } from '#shared/wire/answer-headers.ts';
import type { AnswerOf, RouteRow } from '#shared/wire/route.ts';
import { apiFetch } from './client.ts';
import { notJson, usableEntries } from './usable-answer.ts';

const damaged = createStore<Readonly<Record<string, boolean>>>(() => ({}));

export type ListRow = RouteRow<readonly unknown[]>;
type EntryOf<Row> = AnswerOf<Row> extends readonly (infer Entry)[] ? Entry : never;

/** A list that the backend keeps in a file of its own. `texts`: what no entry can do without. */
export async function readStoredList<Row extends ListRow>(
  row: Row,
  texts: (keyof EntryOf<Row> & string)[],
  signal?: AbortSignal,
): Promise<EntryOf<Row>[]> {
  const response = await apiFetch(row as RouteRow, { signal: signal ?? null });
  const items = usableEntries<EntryOf<Row>>(await response.json().catch(notJson), ...texts);
  damaged.setState({ [row.place]: Number(response.headers.get(SET_ASIDE_HEADER)) > 0 });
  return items;
}

/** Whether the list lacks what stood in a file that could not be read. */
export const useListDamaged = ({ place }: ListRow): boolean => useStore(damaged, (lists) => lists[place] === true);
