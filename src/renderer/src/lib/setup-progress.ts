import { localStore } from './storage/local-store.ts';
import type { StoredKey } from './storage/stored-keys.ts';
import { readStored, writeStored } from './storage/stored-text.ts';

/** How far this person's first start is: neither the host nor the backend keeps it. */
const SETUP_IN_PROGRESS_KEY = 'ondrelle.setup.in-progress.v1';
const SETUP_COMPLETE_KEY = 'ondrelle.setup.complete.v1';

const isSet = (key: StoredKey): boolean => readStored(key) === '1';
function remove(key: StoredKey): void {
  try {
    localStore.removeItem(key);
  } catch {
    // What can't be written can't be read either.
  }
}

export const setupWasCompleted = (): boolean => isSet(SETUP_COMPLETE_KEY);
export const setupWasStarted = (): boolean => !setupWasCompleted() && isSet(SETUP_IN_PROGRESS_KEY);

export const rememberSetupStarted = (): void => writeStored(SETUP_IN_PROGRESS_KEY, '1');
export function rememberSetupCompleted(): void {
  writeStored(SETUP_COMPLETE_KEY, '1');
  remove(SETUP_IN_PROGRESS_KEY);
}

/** The next start is a first one again. */
export function forgetSetupProgress(): void {
  remove(SETUP_COMPLETE_KEY);
  remove(SETUP_IN_PROGRESS_KEY);
}
