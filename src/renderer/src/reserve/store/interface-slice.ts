/*
 * Builds three slices of the store: navigation, the gallery and the progress pill. Each spreads
 * its starting values and adds actions that send partial changes through the given `set`. Some of
 * these changes name fields from `KeptElsewhere`, such as `mode` or `activeVoiceId`, so `set` has
 * to bring those to their homes.
 */
import type { KeptElsewhere } from './kept-elsewhere.ts';
import { changed, fieldSetters, type Change, type SetState } from './slice.ts';

const plain = {
  defineMethod: 'audio',
  pendingProfileId: null as string | null,
  pendingSettingsTab: null as string | null,
  pendingCatalogueFamily: null as string | null,
  isSidebarProjectsCollapsed: false,
  showCheatsheet: false,
  uiScaleConfigured: false,
  uiScalePreviewed: false,
  navStyle: 'rail',
};

/** What the studio shows. */
export const createUiSlice = (set: SetState<typeof plain & KeptElsewhere>) => ({
  ...plain,
  ...fieldSetters(plain, set),
  // Leaving out the name empties it, so that the name of the project before can't stay beside a
  // new id.
  setActiveProject: (activeProjectId: string | null, activeProjectName = '') =>
    set({ activeProjectId, activeProjectName }),
  openSettingsTab: (pendingSettingsTab: string) => set({ pendingSettingsTab, mode: 'settings' }),
  // 'x' and `{ family: 'x' }` both leave 'x' pending; null, nothing or an object without a family
  // clears what an earlier call left.
  openCatalogue: (target?: string | { family?: string } | null) =>
    set({
      pendingCatalogueFamily: (typeof target === 'string' ? target : target?.family) ?? null,
      mode: 'catalogue',
    }),
  openVoiceProfile: (activeVoiceId: string) => set({ activeVoiceId }),
  closeVoiceProfile: () => set({ activeVoiceId: null }),
});

const filters = {
  use_case: null as string | null,
  gender: null as string | null,
  age: null as string | null,
  pitch: null as string | null,
  accent: null as string | null,
  whisper: null as string | null,
  lang: null as string | null,
};
/**
 * Apart from the filters, which change one key at a time and so get no plain setter.
 */
const galleryPlain = { galleryZone: 'archetypes', galleryViewMode: 'grid' };
const gallery = { ...galleryPlain, archetypeFilters: filters };
type GalleryState = typeof gallery & KeptElsewhere;

export const createGallerySlice = (set: SetState<GalleryState>, get: () => GalleryState) => ({
  ...gallery,
  ...fieldSetters(galleryPlain, set),
  setArchetypeFilter: (key: keyof typeof filters, value: string | null) =>
    set(({ archetypeFilters }) => ({ archetypeFilters: { ...archetypeFilters, [key]: value } })),
  // Hands back the starting object itself, which holds only as long as filters are copied for a
  // change and never altered in place.
  resetArchetypeFilters: () => set({ archetypeFilters: filters }),
  // With ['a', 'b'], toggling 'a' gives ['b'], and toggling it again gives ['b', 'a']: a favourite
  // that returns goes to the end.
  toggleFavoriteArchetype: (id: string) =>
    set(({ favoriteArchetypeIds: ids }) => ({
      favoriteArchetypeIds: ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id],
    })),
  isFavoriteArchetype: (id: string) => get().favoriteArchetypeIds.includes(id),
});

const idlePill = {
  stage: 'idle',
  label: '',
  progress: null as number | null,
  startedAt: null as number | null,
  error: null as unknown,
  visible: false,
  cancellable: false,
  homeMode: null as string | null,
};
const DONE_SHOWN_MS = 3000;

/** The studio's one progress pill. */
export const createPillSlice = (set: SetState<typeof idlePill>) => ({
  ...idlePill,
  // Starts from the idle values, so an error left by an earlier run is gone. Options left out fall
  // back to no progress, not cancellable and no home mode.
  showPill: (
    stage: string,
    label: string,
    { progress = null, cancellable = false, homeMode = null }: Partial<typeof idlePill> = {},
  ) => set({ ...idlePill, stage, label, progress, cancellable, homeMode, startedAt: Date.now(), visible: true }),
  setPillProgress: (change: Change<number | null>) => set(({ progress }) => ({ progress: changed(change, progress) })),
  setPillLabel: (label: string) => set({ label }),
  dismissPill: () => set(idlePill),
  // Leaves `startedAt` and `homeMode` as `showPill` set them, until the pill goes idle.
  completePill(label = 'Done') {
    set({ stage: 'done', label, progress: 100, error: null, cancellable: false, visible: true });
    // The stage is looked at when the time is up, not before: a pill that shows another stage by
    // then stays as it is.
    setTimeout(() => set(({ stage }) => (stage === 'done' ? idlePill : {})), DONE_SHOWN_MS);
  },
  errorPill: (error: unknown) =>
    set({ stage: 'error', label: 'Error', progress: null, error, cancellable: false, visible: true }),
});
