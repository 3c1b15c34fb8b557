import { isRecord, parseRecord } from '#shared/utils/parse-record.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

const KEY = 'ondrelle.cloud-sync.agreed';

/** In place of a time: the backend hasn't heard of the last change. */
export const UNSENT = -1;

/** What this page and its backend last knew of each other. Whatever was written here since then is a change. */
export interface Agreement {
  device: string;
  seq: number;
  /** When each key was last written. */
  written: Readonly<Record<string, number>>;
  shortcut?: string | undefined;
}

/** Undefined for a device that was set up since: there, the values of the other devices come first. */
export function readAgreement(device: string): Agreement | undefined {
  const stored = parseRecord(readStored(KEY));
  const isSound = stored['device'] === device && typeof stored['seq'] === 'number' && isRecord(stored['written']);
  return isSound ? (stored as unknown as Agreement) : undefined;
}

export const forgetAgreement = (): void => localStore.removeItem(KEY);

export const keepAgreement = (agreement: Agreement): void => writeStored(KEY, JSON.stringify(agreement));
