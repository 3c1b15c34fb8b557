import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { SET_ASIDE_HEADER } from '#shared/wire/answer-headers.ts';
import { apiFetch } from './client.ts';
import { notJson, usableEntries } from './usable-answer.ts';

const damaged = createStore<Readonly<Record<string, boolean>>>(() => ({}));

/** A list that the backend keeps in a file of its own. `texts`: what no entry can do without. */
export async function readStoredList<Item>(
  path: string,
  texts: (keyof Item & string)[],
  signal?: AbortSignal,
): Promise<Item[]> {
  const response = await apiFetch(path, { signal: signal ?? null });
  const items = usableEntries<Item>(await response.json().catch(notJson), ...texts);
  damaged.setState({ [path]: Number(response.headers.get(SET_ASIDE_HEADER)) > 0 });
  return items;
}

/** Whether the list lacks what stood in a file that could not be read. */
export const useListDamaged = (path: string): boolean => useStore(damaged, (lists) => lists[path] === true);
