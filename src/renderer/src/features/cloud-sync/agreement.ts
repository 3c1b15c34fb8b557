import * as v from 'valibot';
import { ifSound, readKept, wholeOrNull } from '#shared/utils/stored.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

const KEY = 'ondrelle.cloud-sync.agreed';

/** In place of a time: the backend hasn't heard of the last change. */
export const UNSENT = -1;

/** What this page and its backend last knew of each other. Whatever was written here since then is a change. */
const agreement = v.object({
  device: v.string(),
  seq: v.number(),
  /** When each key was last written. */
  written: v.record(v.string(), v.number()),
  shortcut: ifSound(v.string()),
});
export type Agreement = v.InferOutput<typeof agreement>;

/** Undefined for a device that was set up since: there, the values of the other devices come first. */
export function readAgreement(device: string): Agreement | undefined {
  const stored = readKept(wholeOrNull(agreement), readStored(KEY));
  return stored?.device === device ? stored : undefined;
}

export const forgetAgreement = (): void => localStore.removeItem(KEY);

export const keepAgreement = (agreement: Agreement): void => writeStored(KEY, JSON.stringify(agreement));
