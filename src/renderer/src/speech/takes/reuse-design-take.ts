import type { HistoryTake } from '#page/lib/takes/history.ts';
import { designDraftFromTake } from '#page/lib/voices/design-draft.ts';
import { replaceDesign } from '#page/lib/voices/design-draft-store.ts';
import { openTake } from './take-memory.ts';

/** Puts voice design back to how it was for a take. */
export function reuseDesignTake(take: HistoryTake): void {
  replaceDesign(designDraftFromTake(take), take.language || 'Auto', true);
  openTake(null);
}
