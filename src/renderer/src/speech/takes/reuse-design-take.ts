/*
 * Turns an earlier take into the current voice design draft, then closes the take's details and
 * announces its shortened title.
 */
import { tr } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import { clipTitle, displayTitle } from '#page/lib/format/titles.ts';
import { designDraftFromTake } from '#page/lib/voices/design-draft.ts';
import { replaceDesign } from '#page/lib/voices/design-draft-store.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { openTake } from './take-memory.ts';

/** Puts voice design back to how it was for a take. */
export function reuseDesignTake(take: HistoryTake): void {
  // The chosen language wins over the recorded one; with `||` an empty string falls through just
  // as null does, down to 'Auto'.
  replaceDesign(designDraftFromTake(take), take.chosen_language || take.language || 'Auto', true);
  openTake(null);
  announce(tr('designWorkspace.reused', { title: clipTitle(displayTitle(take.text)) }));
}
