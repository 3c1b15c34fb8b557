/*
 * Builds a zustand store from the slices and from fields that live in other stores, and persists
 * part of it. A change goes through the inner `set`, which keeps the store's own fields, hands the
 * patch on to the other homes and then reads those back, so the copies here mirror them. Changes
 * made in the homes come in through followKeptElsewhere. Saving takes the listed fields only;
 * loading merges the saved fields and then lets the homes overrule them.
 */
import { create } from 'zustand';
import { persist, type PersistStorage } from 'zustand/middleware';
import { createIndexedDbLongformStore } from '#page/lib/storage/indexed-db-longform-store.ts';
import {
  createZustandJsonStorage,
  flushPendingWrites,
  getPersistenceRole,
  readDurableJsonValue,
  saveBeforeQuit,
} from '#page/lib/storage/page-storage.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { createDonationSlice } from './donation-slice.ts';
import { createDubSlice } from './dub-slice.ts';
import { createGenerateSlice } from './generation-slice.ts';
import { createGallerySlice, createPillSlice, createUiSlice } from './interface-slice.ts';
import { followKeptElsewhere, handOn, type KeptElsewhere, ownFields, readKeptElsewhere } from './kept-elsewhere.ts';
import { createLongformPersistence } from './longform-persistence.ts';
import { createLongformSlice } from './longform-slice.ts';
import { migrateAppStore } from './migrate.ts';
import { createPrefsSlice } from './preferences-slice.ts';
import { SAVED_FIELDS } from './saved-fields.ts';
import { fieldSetters, type Setters } from './slice.ts';
import { createReleasesSlice, createUpdaterSlice } from './updates-slice.ts';

export const APP_STORE_KEY: StoredKey = 'kestrane.app';
/**
 * persist calls `migrate` when the saved number differs from this one; the longform persistence is
 * given the same number.
 */
const APP_STORE_VERSION = 9;

type Slice<Create extends (...args: never[]) => object> = ReturnType<Create>;
type Slices = Slice<typeof createPrefsSlice> &
  Slice<typeof createUiSlice> &
  Slice<typeof createDubSlice> &
  Slice<typeof createGenerateSlice> &
  Slice<typeof createPillSlice> &
  Slice<typeof createLongformSlice> &
  Slice<typeof createUpdaterSlice> &
  Slice<typeof createGallerySlice> &
  Slice<typeof createReleasesSlice> &
  Slice<typeof createDonationSlice>;
/** Some fields have setters of their own. */
type AppStore = Slices & KeptElsewhere & Omit<Setters<KeptElsewhere>, 'setStoryProjects' | keyof Slices>;

export type AppStoreState = Pick<AppStore, (typeof SAVED_FIELDS)[number]>;

const persistence = createLongformPersistence({
  local: createZustandJsonStorage(),
  durable: createIndexedDbLongformStore(),
  currentVersion: APP_STORE_VERSION,
  role: getPersistenceRole,
  flushLocal: flushPendingWrites,
  readStored: readDurableJsonValue,
});

export const useAppStore = create<AppStore>()(
  persist(
    (setOwn, get) => {
      /** Whoever changes a field needn't know where it lives. */
      const set = (change: Partial<AppStore> | ((state: AppStore) => Partial<AppStore>)) => {
        const patch = typeof change === 'function' ? change(get()) : change;
        setOwn(ownFields(patch));
        // get() is asked anew after setOwn, so a projectMode stored by the line above already
        // decides here.
        handOn(patch, get().projectMode);
        // A home may hold something other than what it was given, such as a uiScale moved to the
        // nearest scale; reading back shows what it holds.
        setOwn(readKeptElsewhere(get().projectMode));
      };
      // storyProjects stays out of `changeable`, so it gets no generic setter. The slices are
      // spread after the generic setters, so a slice's own setter of the same name wins.
      const { storyProjects, ...changeable } = readKeptElsewhere('stories');
      return {
        ...changeable,
        storyProjects,
        ...fieldSetters<typeof changeable>(changeable, set),
        ...createPrefsSlice(set, get),
        ...createUiSlice(set),
        ...createDubSlice(set),
        ...createGenerateSlice(set),
        ...createPillSlice(set),
        ...createLongformSlice(set, get),
        ...createUpdaterSlice(set, get),
        ...createGallerySlice(set, get),
        ...createReleasesSlice(set),
        ...createDonationSlice(set, get),
      };
    },
    {
      name: APP_STORE_KEY,
      version: APP_STORE_VERSION,
      storage: persistence.storage as unknown as PersistStorage<AppStoreState>,
      partialize: (state) => Object.fromEntries(SAVED_FIELDS.map((key) => [key, state[key]])) as AppStoreState,
      merge: (saved, current) => {
        const restored = { ...current, ...(saved as Partial<AppStore>) };
        // Spread last, so a saved copy of such a field can't bring back an old value; the mode
        // comes from the restored state.
        return { ...restored, ...readKeptElsewhere(restored.projectMode) };
      },
      // Fields that it leaves out keep their defaults.
      migrate: (saved, version) => migrateAppStore(saved, version) as Partial<AppStoreState> as AppStoreState,
    },
  ),
);

// Uses the store's own setState and not the inner `set`, which would hand these values back to the
// homes they came from.
followKeptElsewhere(() => useAppStore.setState((state) => readKeptElsewhere(state.projectMode)));
persistence.installLifecycleFlush();
saveBeforeQuit(persistence.flushPendingWrites);
