/*
 * Keeps the progress of an app update and the list of published versions in the store. The update
 * setters each write a status together with the fields that belong to it, and dismissing also
 * tells the host. Loading the releases goes through the bridge unless the caller passes a loader
 * of its own. Without a bridge the host calls are skipped and the list comes out empty.
 */
import type { DesktopRelease } from '#shared/wire/updates.ts';
import { getBridge } from '#page/lib/bridge.ts';
import type { KeptElsewhere } from './kept-elsewhere.ts';
import type { SetState } from './slice.ts';

/** As the host's update service names them. */
export type UpdateChannel = 'stable' | 'beta';
/**
 * Whatever isn't exactly 'beta', null included, becomes 'stable'.
 */
export const normalizeChannel = (value: unknown): UpdateChannel => (value === 'beta' ? 'beta' : 'stable');

export const createUpdaterSlice = (set: SetState<KeptElsewhere>, get: () => KeptElsewhere) => ({
  setUpdateChecking: () => set({ updateStatus: 'checking', updateError: null }),
  setUpdateAvailable: (updateVersion: string, updateNotes: string | null = null) =>
    set({ updateStatus: 'available', updateVersion, updateNotes, updateError: null }),
  setUpdateIdle: () => set({ updateStatus: 'idle', updateProgress: 0 }),
  // Rounded first, then held within 0 and 100: 42.6 gives 43, and 103 gives 100.
  setUpdateProgress: (percent: number) =>
    set({ updateStatus: 'downloading', updateProgress: Math.min(100, Math.max(0, Math.round(percent))) }),
  setUpdateReady: () => set({ updateStatus: 'ready', updateProgress: 100 }),
  setUpdateError: (updateError: string) => set({ updateStatus: 'error', updateError }),
  /** The host would offer it again. */
  async dismissUpdate(): Promise<void> {
    // Read before the reset to idle, because it decides which call the host gets.
    const { updateStatus } = get();
    set({ updateStatus: 'idle', updateError: null, updateProgress: 0 });
    const host = getBridge()?.updates;
    await (updateStatus === 'error' ? host?.dismiss() : host?.later());
  },
  setAppVersion: (appVersion: string) => set({ appVersion }),
  setUpdateChannelValue: (value: unknown) => set({ updateChannel: normalizeChannel(value) }),
});

const releases = {
  releases: [] as DesktopRelease[],
  releasesStatus: 'idle' as 'idle' | 'loading' | 'loaded' | 'error',
};

/** The published versions; the host looks them up in the channel that it follows. */
export const listReleases = async (): Promise<DesktopRelease[]> => (await getBridge()?.updates.listReleases()) ?? [];

export const createReleasesSlice = (set: SetState<typeof releases>) => ({
  ...releases,
  async loadReleases(loader: () => Promise<DesktopRelease[]> = listReleases): Promise<void> {
    set({ releasesStatus: 'loading' });
    try {
      const found = await loader();
      // An answer that is no array counts as an empty list. A loader that fails empties the list
      // too, so older releases don't stand beside the error.
      set({ releases: Array.isArray(found) ? found : [], releasesStatus: 'loaded' });
    } catch {
      set({ releases: [], releasesStatus: 'error' });
    }
  },
});
