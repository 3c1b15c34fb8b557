import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';

export type SyncChoice = 'settings' | 'shortcuts' | 'favorites';
export type SyncChoices = Record<SyncChoice, boolean>;

/** How the backend's sync with the cloud stands. */
export interface CloudSyncStatus {
  /** Sync was set up on this device. */
  enabled: boolean;
  /** For whom; a backend that syncs for one person alone doesn't say it. */
  account_id?: string;
  device_id: string;
  choices: SyncChoices;
  /** What the cloud can keep; it may have paused some of it. */
  collections: { name: string; enabled: boolean }[];
  usage: { used_bytes: number; limit_bytes: number; collections?: { name: string; bytes: number; items: number }[] };
  status: {
    stopped?: string;
    storage_full: boolean;
    offline: boolean;
    /** Many removals that wait for somebody to confirm them. */
    pending_mass_delete?: { count: number };
    /** What was overruled by newer changes of other devices, newest last. */
    conflicts: { keys: string[] }[];
    paused: Record<string, boolean>;
    /** Collections that this version of the application can't read. */
    needs_update: string[];
  };
  other_devices: { device_id: string }[];
}

/** Where it shows, it is read as often. */
export const SHOWN_MS = 5000;

/** What was set up for somebody who was signed in before isn't for this person. */
const asSeenBy = (account: string | null, status: CloudSyncStatus): CloudSyncStatus =>
  (status.account_id ?? account) === account ? status : { ...status, enabled: false };

/** A backend on another computer shares the settings of whoever sits there: its sync is none of this page's business. */
export function useSyncStatus(account: string | null, refetchInterval: number, isWanted = true) {
  const { remote } = useBackendStatus();
  const { data, isError } = useQuery({
    queryKey: queryKeys.cloudSyncStatus,
    queryFn: ({ signal }) => apiJson<CloudSyncStatus>('/api/cloud-sync/status', { signal }),
    refetchInterval,
    enabled: isWanted && !remote,
  });
  return { status: remote || !data ? undefined : asSeenBy(account, data), isUnavailable: remote || isError };
}
