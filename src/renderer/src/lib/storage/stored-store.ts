import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { onStorageKey } from './on-storage-key.ts';
import type { StoredKey } from './stored-keys.ts';
import { readStored, writeStored } from './stored-text.ts';

export interface StoredStore<State> extends Pick<StoreApi<State>, 'getState' | 'subscribe'> {
  /** For components. */
  use: () => State;
  /** Keeps a new state, too. */
  save: (state: State) => void;
}

/** A choice that is kept, and follows what another window or the cloud sync writes. `parse` takes whatever is found. */
export function storedStore<State>(
  key: StoredKey,
  parse: (text: string | null) => State,
  format: (state: State) => string = JSON.stringify,
): StoredStore<State> {
  const read = () => parse(readStored(key));
  const store = createStore<State>(read);
  onStorageKey(key, () => store.setState(read(), true));
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    use: () => useStore(store),
    save(state) {
      writeStored(key, format(state));
      store.setState(state, true);
    },
  };
}
