import { createStore, type StoreApi } from 'zustand/vanilla';
import { onOthersDrafts, readDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

/** What a draft holds, also once another window has written it: what is added to a list here stands beside theirs. */
export function draftStore<State>(key: DraftKey, parse: (stored: unknown) => State): StoreApi<State> {
  const read = () => parse(readDraft(key));
  const store = createStore<State>(read);
  onOthersDrafts((keys) => {
    if (keys.has(key)) store.setState(read(), true);
  });
  return store;
}
