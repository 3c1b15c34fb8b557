import type { StoredKey } from './stored-keys.ts';

const APPLIED = 'ondrelle:storage-applied';

/** Calls back when another window or the cloud sync has written the local-storage key. Returns the way to stop. */
export function onStorageKey(key: StoredKey, callback: () => void): () => void {
  if (typeof window === 'undefined') return () => undefined;
  const onStorage = (event: StorageEvent) => {
    if (event.key === key) callback();
  };
  const onApplied = (event: Event) => {
    if (event instanceof CustomEvent && (event.detail as { key?: unknown } | null)?.key === key) callback();
  };
  window.addEventListener('storage', onStorage);
  window.addEventListener(APPLIED, onApplied);
  return () => {
    window.removeEventListener('storage', onStorage);
    window.removeEventListener(APPLIED, onApplied);
  };
}

/** The browser tells only the other windows of a write: this tells the stores of this one. */
export function notifyStorageKey(key: StoredKey): void {
  window.dispatchEvent(new CustomEvent(APPLIED, { detail: { key } }));
}
