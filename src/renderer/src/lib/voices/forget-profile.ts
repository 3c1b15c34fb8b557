import { parseRecord } from '#shared/utils/parse-record.ts';
import { cloneSettingsStore, setCloneSetting } from '../clone-settings.ts';
import { readStored, writeStored } from '../storage/stored-text.ts';

const DESIGN_DRAFT_KEY = 'ondrelle.design.v1';
const DESIGN_DRAFT_EVENT = 'ondrelle:design-draft';

/** A design that came from the voice stays, as a design of its own. */
function unlinkDesignDraft(id: string): void {
  const draft = parseRecord(readStored(DESIGN_DRAFT_KEY));
  if (draft['profileId'] !== id) return;
  const unlinked = { ...draft, profileId: null };
  writeStored(DESIGN_DRAFT_KEY, JSON.stringify(unlinked));
  window.dispatchEvent(new CustomEvent(DESIGN_DRAFT_EVENT, { detail: unlinked }));
}

/** Takes a voice that no longer exists out of everything that would speak with it. */
export function forgetProfile(id: string): void {
  if (cloneSettingsStore.getState().selectedProfileId === id) setCloneSetting('selectedProfileId', null);
  unlinkDesignDraft(id);
}
