import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { isRecord } from '#shared/utils/parse-record.ts';

export type SyncAct = (path: string, body?: object, method?: 'POST' | 'PUT') => void;

/** Has the backend do something about sync. What it answers shows at once, and all else is read again. */
export function useSyncAction() {
  const { run, busy, failure } = useOneAction();
  const act: SyncAct = (path, body, method = 'POST') =>
    void run(async () => {
      const init = { method, ...(body && { body: JSON.stringify(body) }) };
      const answer = await apiJson(`/api/cloud-sync/${path}`, init);
      if (isRecord(answer) && 'enabled' in answer) queryClient.setQueryData(queryKeys.cloudSyncStatus, answer);
      for (const queryKey of [queryKeys.cloudSyncStatus, queryKeys.cloudSyncDevices])
        void queryClient.invalidateQueries({ queryKey });
    });
  return { act, busy, failure };
}
