import { cloneSettingsStore, setCloneSetting } from '../clone-settings.ts';
import { forgetDraft } from '../storage/use-draft.ts';
import { readDesignDraft, writeDesignDraft } from './design-draft-store.ts';

/** What was entered and recorded to change a voice. */
const CHANGES = ['edited-voice', 'edited-voice-clip', 'recorded-replacement', 'recorded-consent'] as const;

/**
 * Takes a voice that somebody has deleted out of everything that would speak with it, along with what was to change it.
 * A design made from it stays.
 */
export function forgetProfile(id: string): void {
  for (const key of CHANGES) forgetDraft(key, id);
  if (cloneSettingsStore.getState().selectedProfileId === id) setCloneSetting('selectedProfileId', null);
  const draft = readDesignDraft();
  if (draft.profileId === id) writeDesignDraft({ ...draft, profileId: null });
}
