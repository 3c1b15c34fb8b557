import { isModuleLoadError } from '#page/lib/diagnostics/module-load-error.ts';
import { hasReloadedForMissingPart } from '../guards/preload-recovery.ts';

const KEY_PREFIX = 'ondrelle.moduleRetry:';
const KEY_CHARS = 240;

/**
 * Asks to load the page anew because of a missing part: granted once for each message and session. Gives what to call
 * right before the reload, or null.
 */
export function claimModuleReload(message: string): (() => void) | null {
  if (!isModuleLoadError(message) || hasReloadedForMissingPart()) return null;
  const key = KEY_PREFIX + message.slice(0, KEY_CHARS);
  try {
    if (sessionStorage.getItem(key) === 'attempted') return null;
    sessionStorage.setItem(key, 'pending');
  } catch {
    return null;
  }
  return () => sessionStorage.setItem(key, 'attempted');
}
