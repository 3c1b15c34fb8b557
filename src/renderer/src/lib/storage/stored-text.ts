import * as v from 'valibot';
import { readKept, soundEntries } from '#shared/utils/stored.ts';
import { localStore } from './local-store.ts';
import type { StoredKey } from './stored-keys.ts';

/**
 * Small choices are kept in local storage by their keys. Where the browser allows none, or has no room left, nothing is
 * found and a choice lasts as long as the window.
 */
export function readStored(key: StoredKey): string | null {
  try {
    return localStore.getItem(key);
  } catch {
    return null;
  }
}

export function writeStored(key: StoredKey, text: string): void {
  try {
    // What is there already isn't worth the disk's time.
    if (localStore.getItem(key) !== text) localStore.setItem(key, text);
  } catch {
    // See above.
  }
}

const texts = soundEntries(v.string());

/** The texts of a stored list. */
export const readStoredList = (key: StoredKey): string[] => readKept(texts, readStored(key));
