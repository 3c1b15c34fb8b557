/*
 * Reads the backend's offer to use the graphics card and sends back the user's answer. The reply
 * to that answer is kept under the query's own key, so the offer on show follows from it without
 * another read. Only an acceptance that left the card active goes on to refresh the dependent
 * queries and show a toast.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import * as ggufRoutes from '#shared/wire/routes/gguf-engine.ts';
import { toast } from '../toast.ts';
import { tr } from '../../i18n/index.ts';
import { ApiError } from '../api/api-error.ts';
import { keepAnswer } from '../api/backend-setting.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { isGuest } from '../guest.ts';
import { useOneAction } from '../hooks/use-one-action.ts';

const CHANGED_BY_SWITCH = [queryKeys.engines, queryKeys.ggufQuants, queryKeys.gpuReport];

export function useGpuOffer() {
  const client = useQueryClient();
  const reachable = useBackendReachable();
  const { data } = useQuery({
    queryKey: queryKeys.gpuOffer,
    queryFn: ({ signal }) => apiJson(ggufRoutes.gpuOffer, { signal }),
    enabled: reachable && !isGuest(),
    retry: false,
  });
  const { run, busy, failure } = useOneAction();

  /** Resolves to whether the answer took effect. */
  async function answer(accept: boolean): Promise<boolean> {
    const failed = await run(async () => {
      const next = await apiJson(ggufRoutes.answerGpuOffer, { json: { accept } });
      await keepAnswer(queryKeys.gpuOffer, next);
      if (!accept) return;
      // By now the reply is already kept, but an acceptance that left the card inactive counts as
      // a failure: nothing is refreshed and no success is announced.
      if (!next.active) throw new Error('The graphics card is still not in use');
      // Not awaited, and errors are swallowed: the switch has worked, so a failed refresh must not
      // make the answer fail.
      for (const queryKey of CHANGED_BY_SWITCH) client.invalidateQueries({ queryKey }).catch(() => undefined);
      const { gpu_name: gpu = '', quant = '', download } = next;
      toast.success(
        download?.status === 'already_installed'
          ? tr('gpuOffer.switched', { gpu })
          : tr('gpuOffer.switched_downloading', { gpu, quant }),
      );
    });
    return failed === undefined;
  }
  const refused = failure?.error instanceof ApiError && failure.error.status === 403;
  const problem = failure && (refused ? 'licence' : 'failed');
  return { status: reachable ? data : undefined, busy, problem, answer };
}
