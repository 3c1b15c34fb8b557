/*
 * Shows a notice with an undo for a removed line and returns the same undo, so that it can also be
 * called from elsewhere.
 */
import { tr } from '#page/i18n/index.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { documentNumber, editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { toast } from '#page/lib/toast.ts';
import { writtenLines } from '../written-lines.ts';

/** Offers a line that was removed, for as long as the notice shows. Gives what puts it back. */
export function offerRemovedLine(line: StoryTrack, at: number): () => void {
  // Noted at the removal, so that putBack can tell whether the same document is still open.
  const document = documentNumber('stories');
  function putBack() {
    toast.dismiss(notice);
    // While something is active the line stays out, and the notice is already gone.
    if (longformSession.getState().active) {
      toast.warning(tr('audiobook.recovery_busy'));
      return;
    }
    const lines = writtenLines();
    // The id is looked up so that a second call doesn't add the line twice. If the list has become
    // shorter than at, toSpliced puts the line at the end.
    if (documentNumber('stories') === document && !lines.some(({ id }) => id === line.id))
      editLongform('stories', { lines: lines.toSpliced(at, 0, line) });
  }
  const notice = toast.info(tr('stories.lineRemoved'), {
    action: { label: tr('segmentEditing.undo'), onClick: putBack },
  });
  return putBack;
}
