import { isGuest } from '#page/lib/guest.ts';
import { ownerAnswers } from '../guest/owner.ts';

const KEY = 'ondrelle.preload-recovery.v1';
const AGAIN_AFTER_MS = 10_000;

/** Whether the page at this address was loaded anew just now, because a part of it was missing. */
export function hasReloadedForMissingPart(): boolean {
  try {
    return sessionStorage.getItem(KEY) === location.href;
  } catch {
    return false;
  }
}

interface Options {
  target?: EventTarget;
  address?: () => string;
  storage?: () => Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
  reload?: () => void;
  schedule?: (callback: () => void, ms: number) => unknown;
}

/**
 * A part of the page that is fetched later is gone after an update: the page in the window is the old one. It is
 * loaded anew, but only once for an address, so that a part that is really missing ends on the error screen.
 */
export function installPreloadRecovery({
  target = window,
  address = () => location.href,
  storage = () => sessionStorage,
  reload = () => location.reload(),
  schedule = setTimeout,
}: Options = {}): () => void {
  const stored = () => {
    try {
      return storage().getItem(KEY);
    } catch {
      return null;
    }
  };
  const reloadOnce = () => {
    if (stored() === address()) return;
    try {
      storage().setItem(KEY, address());
    } catch {
      // Then the next start may try once more.
    }
    reload();
  };
  const onLoadError = (event: Event) => {
    if (stored() === address()) return;
    if (isGuest()) {
      // Nothing may be there to reload from. Whoever wanted the part hears that it failed.
      void ownerAnswers().then((answers) => answers && reloadOnce());
      return;
    }
    event.preventDefault();
    reloadOnce();
  };
  target.addEventListener('vite:preloadError', onLoadError);
  schedule(() => {
    if (stored() === address()) storage().removeItem(KEY);
  }, AGAIN_AFTER_MS);
  return () => target.removeEventListener('vite:preloadError', onLoadError);
}
