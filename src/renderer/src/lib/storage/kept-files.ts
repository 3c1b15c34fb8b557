import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import { partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

export const keptFile = v.object({ id: v.string(), file: v.file() });
type KeptFile = v.InferOutput<typeof keptFile>;

const newestFirst = <Kept extends KeptFile>(files: readonly Kept[]) =>
  files.toSorted((one, other) => other.file.lastModified - one.file.lastModified);

/**
 * Files that may be nowhere else, the newest first: neither a quit nor another file takes one until it is let go. Each
 * lies on the disk by itself, under an id that no other window gives out: what several windows keep there stays apart.
 * `schema` has what else is known of each.
 */
export function keptFiles<Kept extends KeptFile>(key: DraftKey, schema: v.GenericSchema<unknown, Kept>) {
  const store = createStore<readonly Kept[]>(() =>
    newestFirst(
      readSound(
        soundEntries(schema),
        // Its place tells the id, whatever it says itself.
        partsOfDraft(key).map((part) => ({ ...fieldsOf(readDraft(part)), id: part.slice(key.length + 1) })),
      ),
    ),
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
