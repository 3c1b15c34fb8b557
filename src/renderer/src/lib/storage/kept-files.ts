import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

/** A file, with whatever else is known of it. */
export interface KeptFile {
  id: string;
  file: File;
}

const isKept = (value: unknown) => fieldsOf(value)['file'] instanceof File;
const newestFirst = <Kept extends KeptFile>(files: readonly Kept[]) =>
  files.toSorted((one, other) => other.file.lastModified - one.file.lastModified);

/**
 * Files that may be nowhere else, the newest first: neither a quit nor another file takes one until it is let go. Each
 * lies on the disk by itself, under an id that no other window gives out: what several windows keep there stays apart.
 */
export function keptFiles<Kept extends KeptFile>(key: DraftKey) {
  const store = createStore<readonly Kept[]>(() =>
    newestFirst(partsOfDraft(key).map(readDraft).filter(isKept) as Kept[]),
  );
  const without = ({ id }: KeptFile) => store.getState().filter((one) => one.id !== id);
  return {
    getAll: store.getState,
    useAll: (): readonly Kept[] => useStore(store),
    /** In place of what had its id. */
    keep(kept: Kept): void {
      store.setState(newestFirst([kept, ...without(kept)]), true);
      writeDraft(`${key}/${kept.id}`, kept);
    },
    letGo(kept: KeptFile): void {
      store.setState(without(kept), true);
      writeDraft(`${key}/${kept.id}`, null);
    },
  };
}
