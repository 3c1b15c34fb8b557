import { setCloneSetting } from '#page/lib/clone-settings.ts';
import type { HistoryTake } from '#page/lib/takes/history.ts';
import { designDraftFromTake } from '#page/lib/voices/design-draft.ts';
import { writeDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { openTake } from './take-memory.ts';

/** Puts voice design back to how it was for a take. */
export function reuseDesignTake(take: HistoryTake): void {
  writeDesignDraft(designDraftFromTake(take));
  setCloneSetting('language', take.language || 'Auto');
  openTake(null);
}
