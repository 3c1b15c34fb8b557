/*
 * Reports in toasts how saving a file went; the one for success carries a button that reveals the
 * file, whose own failure ends in another toast.
 */
import type { SaveResult } from '#shared/wire/files.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '../api/api-error.ts';
import { getBridge } from '../bridge.ts';
import { toast } from '../toast.ts';

export const tellSaveFailure = (error: unknown): void =>
  void toast.error(tr('clone.download_failed', { message: describeError(error) }));

export const tellRevealFailure = (error: unknown): void =>
  void toast.error(tr('clone.reveal_failed', { message: describeError(error) }));

/** Says where the file is, and leads there. A dialog that was closed needs no answer. */
export function tellSaved(result: SaveResult | null): void {
  if (!result || result.canceled) return;
  const { path } = result;
  // Without a bridge the whole chain stops, `catch` included, and a click does nothing; a rejected
  // call becomes an error toast.
  const reveal = () => void getBridge()?.files.revealPath(path).catch(tellRevealFailure);
  toast.success(tr('clone.saved_to', { path }), { action: { label: tr('clone.reveal'), onClick: reveal } });
}
