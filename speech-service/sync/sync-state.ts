import * as v from 'valibot';
import { growing, ifSound, usually } from '#shared/utils/stored.ts';
import { keptLedger } from './ledger.ts';

/** What this device keeps. Whatever is missing begins as it does where sync was never set up. */
export const syncState = growing({
  ...keptLedger.entries,
  /** Whose settings these are. Nobody else's are ever mixed with them. */
  account: usually(v.string(), ''),
  /** Empty until sync is set up on this device. */
  device: usually(v.string(), ''),
  choices: usually(growing({ settings: v.boolean(), shortcuts: v.boolean(), favorites: v.boolean() }), {
    settings: true,
    shortcuts: false,
    favorites: false,
  }),
  /** Everything in the cloud up to this version is known. */
  version: usually(v.number(), 0),
  /** How far the cloud's clock is ahead of this device's. */
  clockLead: usually(v.number(), 0),
  /** The cloud hasn't heard of the present choices yet. */
  untold: ifSound(v.literal(true)),
  /** The cloud has refused this device. */
  stopped: ifSound(v.picklist(['device_revoked', 'account_suspended'])),
});
export type SyncState = v.InferOutput<typeof syncState>;

export const NOT_SET_UP = v.parse(syncState, {});
