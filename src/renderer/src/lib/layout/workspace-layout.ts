import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { readKept, usually } from '#shared/utils/stored.ts';

/** How the studio is arranged around the pages, from one start to the next. */
const arrangement = v.object({
  /** The navigation and the library column are wanted open. */
  libraryOpen: usually(v.boolean(), true),
  libraryTab: usually(v.picklist(['voices', 'takes']), 'voices'),
  /** Where, and in which class of window width, the navigation was last opened by hand. */
  expandedLibraryContext: usually(v.nullable(v.string()), null),
  /** The navigation folds by itself in narrow windows and beside a workspace's own panel. */
  autoCollapseSidebar: usually(v.boolean(), true),
});

export interface WorkspaceLayout extends v.InferOutput<typeof arrangement> {
  /** The library column's room is taken, until it is free again or the library is opened by hand. */
  libraryAside: boolean;
  /** The pane at the page's other side. */
  panel: 'voice' | null;
  editingProfileId: string | null;
}

export const WORKSPACE_LAYOUT_KEY = 'ondrelle.workspace-layout';

const stored = () => readKept(arrangement, readStored(WORKSPACE_LAYOUT_KEY));

export const workspaceStore = createStore<WorkspaceLayout>(() => ({
  ...stored(),
  libraryAside: false,
  panel: null,
  editingProfileId: null,
}));
onStorageKey(WORKSPACE_LAYOUT_KEY, () => workspaceStore.setState(stored()));

export const useWorkspace = (): WorkspaceLayout => useStore(workspaceStore);

/** In windows as narrow as on a phone the page needs all the room, and the library opens only for who asks for it. */
export const NO_ROOM_FOR_LIBRARY = '(max-width: 640px)';
export const lacksLibraryRoom = (): boolean => matchMedia(NO_ROOM_FOR_LIBRARY).matches;

/** Everything around the pages follows the store: it hears of changes only. */
function change(patch: Partial<WorkspaceLayout>): void {
  const now = workspaceStore.getState();
  if (Object.entries(patch).some(([name, value]) => now[name as keyof WorkspaceLayout] !== value))
    workspaceStore.setState(patch);
}

let taken = 0;

/** For what leaves the library column no room: it folds, whatever is stored. Gives what to call when there is room again. */
export function takeLibraryRoom(): () => void {
  taken += 1;
  change({ libraryAside: true });
  return () => {
    taken -= 1;
    change({ libraryAside: taken > 0 });
  };
}

export function setWorkspace(patch: Partial<WorkspaceLayout>): void {
  change(patch.libraryOpen ? { libraryAside: false, ...patch } : patch);
  // An open pane and the voice being edited belong to the moment, not to the arrangement.
  writeStored(WORKSPACE_LAYOUT_KEY, JSON.stringify(v.parse(arrangement, workspaceStore.getState())));
}
