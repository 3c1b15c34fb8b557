import { getBridge } from '../bridge.ts';
import { createCoalescedJsonStorage, type PersistenceRole } from './coalesced-json-storage.ts';

const shared = createCoalescedJsonStorage();

/** The window's one way to write page state to local storage: see the factory for how it spares the disk. */
export const {
  createZustandJsonStorage,
  readDurableJsonValue,
  queueJsonWrite,
  flushPendingWrites,
  getPersistenceRole,
} = shared;

/**
 * Has the host wait for a last save before it quits or closes the window. Whoever keeps state that is written later
 * than it changes joins here; gives the way to leave again.
 */
export const saveBeforeQuit = (save: () => void | Promise<void>): (() => void) =>
  getBridge()?.app.onPersistenceFlush(save) ?? (() => undefined);

/** Said once when a window starts: only one of them writes what all of them read. */
export function startPersistence(role: Exclude<PersistenceRole, 'unknown'>): void {
  shared.configurePersistenceRole(role);
  if (role !== 'main') return;
  shared.installPersistenceLifecycleFlush();
  saveBeforeQuit(() => void flushPendingWrites());
}
