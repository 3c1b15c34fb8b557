import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import type { CloudSyncStatus } from '#shared/wire/cloud-sync.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';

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
    queryFn: ({ signal }) => apiJson(syncRoutes.status, { signal }),
    refetchInterval,
    enabled: isWanted && !remote,
  });
  return { status: remote || !data ? undefined : asSeenBy(account, data), isUnavailable: remote || isError };
}
