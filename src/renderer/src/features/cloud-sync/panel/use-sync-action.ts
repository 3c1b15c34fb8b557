import * as v from 'valibot';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { CloudSyncStatus } from '#shared/wire/cloud-sync.ts';

export type SyncAct = (ask: () => Promise<CloudSyncStatus>) => void;

/** Some answer with less. */
const status = v.looseObject({ enabled: v.boolean() });

/** Has the backend do something about sync. What it answers shows at once, and all else is read again. */
export function useSyncAction() {
  const { run, busy, failure } = useOneAction();
  const act: SyncAct = (ask) =>
    void run(async () => {
      const answer = await ask();
      if (v.is(status, answer)) await keepAnswer(queryKeys.cloudSyncStatus, answer);
      for (const queryKey of [queryKeys.cloudSyncStatus, queryKeys.cloudSyncDevices])
        void queryClient.invalidateQueries({ queryKey });
    });
  return { act, busy, failure };
}
