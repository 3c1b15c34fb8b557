import { getBridge } from '../bridge.ts';
import { createCoalescedJsonStorage, type FlushSummary, type PersistenceRole } from './coalesced-json-storage.ts';
import { flushLocalStore, localStore } from './local-store.ts';
import { flushDocuments } from './open-documents.ts';
import { losePlace, saveTroubleStore } from './save-trouble.ts';
import type { StoredKey } from './stored-keys.ts';

/** Leaves the disk its time, so that after a second all is safe. */
const MAXIMUM_MS = 750;

const shared = createCoalescedJsonStorage({ storage: () => localStore, maximumMs: MAXIMUM_MS });

/** The window's one way to write page state to local storage: see the factory for how it spares the disk. */
export const queueJsonWrite: (key: StoredKey, value: () => unknown) => () => void = shared.queueJsonWrite;

/** For the store in `reserve` alone, which writes by the same way. */
export const { createZustandJsonStorage, readDurableJsonValue, getPersistenceRole } = shared;

/** Writes at once what is held back for a moment. */
export function flushPendingWrites(): FlushSummary {
  flushDocuments();
  return shared.flushPendingWrites();
}

/**
 * Has the host wait for a last save before it quits or closes the window. Whoever keeps state that is written later
 * than it changes joins here; gives the way to leave again.
 */
export const saveBeforeQuit = (save: () => void | Promise<void>): (() => void) =>
  getBridge()?.app.onPersistenceFlush(save) ?? (() => undefined);

/** Less than the host waits for an answer. */
const LAST_SAVE_MS = 1500;

/** Writes everything out. False: it doesn't reach the disk. */
export async function saveNow(): Promise<boolean> {
  flushPendingWrites();
  const written = flushLocalStore().catch(() => undefined);
  await Promise.race([written, new Promise((resolve) => void setTimeout(resolve, LAST_SAVE_MS))]);
  // Each attempt has told how it went.
  return !saveTroubleStore.getState();
}

/** Said once when a window starts: only one of them writes what all of them read. */
export function startPersistence(role: Exclude<PersistenceRole, 'unknown'>): void {
  shared.configurePersistenceRole(role);
  if (role !== 'main') return;
  getBridge()?.app.onStorageLost(losePlace);
  shared.installPersistenceLifecycleFlush();
  // A browser that is short of disk throws away what it wasn't asked to keep. One that isn't ours would ask the person.
  if (getBridge()) void navigator.storage.persist();
  window.addEventListener('pagehide', flushDocuments);
  // Another window of the studio may stand beside this one: whoever turns to it goes on from there.
  window.addEventListener('blur', flushPendingWrites);
  document.addEventListener('visibilitychange', flushDocuments);
  saveBeforeQuit(async () => {
    await saveNow();
  });
}
