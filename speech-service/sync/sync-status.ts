import { syncChoices, type CloudSyncStatus, type SyncChoice } from '#shared/wire/cloud-sync.ts';
import { heldRemovals } from './ledger.ts';
import type { CloudAccount } from './sound-answers.ts';
import type { SyncState } from './sync-state.ts';

/** What this version can read of each collection. */
const FORMAT = 1;

/** How it stands with the cloud, as far as the last answers tell. Nothing of this is kept. */
export interface Standing {
  account: CloudAccount;
  offline: boolean;
  full: boolean;
  conflicts: { keys: string[] }[];
}

export const unknownStanding = (): Standing => ({
  account: { collections: [], usage: { used_bytes: 0, limit_bytes: 0 }, devices: [] },
  offline: false,
  full: false,
  conflicts: [],
});

/** Whether the cloud takes and gives what belongs to a choice. */
export const isOpen = ({ account }: Standing, choice: SyncChoice): boolean =>
  account.collections.every(({ name, enabled, format = FORMAT }) => name !== choice || (enabled && format <= FORMAT));

export function statusOf(state: SyncState, { account, offline, full, conflicts }: Standing): CloudSyncStatus {
  const { device, choices, stopped } = state;
  const { collections, usage, devices } = account;
  const held = heldRemovals(state);
  return {
    enabled: device !== '',
    account_id: state.account,
    device_id: device,
    choices,
    collections: collections.map(({ name, enabled }) => ({ name, enabled })),
    usage,
    status: {
      ...(stopped && { stopped }),
      storage_full: full,
      offline,
      pending_mass_delete: held > 0 ? { count: held } : undefined,
      conflicts,
      paused: Object.fromEntries(collections.map(({ name, enabled }) => [name, !enabled])),
      needs_update: collections.filter(({ format = FORMAT }) => format > FORMAT).map(({ name }) => name),
    },
    other_devices: devices
      .filter((other) => other.id !== device && syncChoices.some((name) => other.choices[name] !== choices[name]))
      .map(({ id }) => ({ device_id: id })),
  };
}
