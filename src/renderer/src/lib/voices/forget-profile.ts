import { cloneSettingsStore, setCloneSetting } from '../clone-settings.ts';
import { readDesignDraft, writeDesignDraft } from './design-draft-store.ts';

/** Takes a voice that no longer exists out of everything that would speak with it. A design made from it stays. */
export function forgetProfile(id: string): void {
  if (cloneSettingsStore.getState().selectedProfileId === id) setCloneSetting('selectedProfileId', null);
  const draft = readDesignDraft();
  if (draft.profileId === id) writeDesignDraft({ ...draft, profileId: null });
}
