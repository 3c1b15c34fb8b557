import { isGuest } from '#page/lib/guest.ts';
import { ownerAnswers } from '../guest/owner.ts';

/** A guest's page stays when nobody would hand it out again: the browser would put its own error in the studio's place. */
export async function reloadPage(): Promise<void> {
  if (!isGuest() || (await ownerAnswers())) location.reload();
}
