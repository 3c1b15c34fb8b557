import type { StoreApi } from 'zustand/vanilla';
import { onStorageKey } from './on-storage-key.ts';
import { queueJsonWrite } from './page-storage.ts';
import type { StoredKey } from './stored-keys.ts';
import { changedHere } from './versions.ts';

/**
 * Keeps what is typed into a store: a little later, and as it is by then. What another window writes is taken over, under
 * the fields that were changed here and aren't written yet. Gives the way to change it.
 */
export function keepTyped<State extends object>(
  key: StoredKey,
  store: StoreApi<State>,
  read: () => State,
  format: (state: State) => unknown = (state) => state,
): (change: (state: State) => State) => void {
  /** What the changes that wait were made to. */
  let before: State | null = null;
  onStorageKey(key, () => {
    const stored = read();
    store.setState(before ? { ...stored, ...changedHere(before, store.getState(), stored) } : stored, true);
    before &&= stored;
  });
  return (change) => {
    before ??= store.getState();
    store.setState(change(store.getState()), true);
    queueJsonWrite(key, () => {
      before = null;
      return format(store.getState());
    });
  };
}
