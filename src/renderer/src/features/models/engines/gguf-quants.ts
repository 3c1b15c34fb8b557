/*
 * Reads the state of the weight sizes from the server and sends the two changes to it, a selection
 * or a download. Both share one useOneAction, then refetch the status and invalidate the engine
 * list, which may depend on them. While the fetched status reports a running download, the query
 * polls every POLL_MS and busy stays true.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import * as ggufRoutes from '#shared/wire/routes/gguf-engine.ts';

const POLL_MS = 1500;

/** The sizes in which the weights of an engine come, and what is done about them. */
export function useGgufQuants() {
  const { data, refetch } = useQuery({
    queryKey: queryKeys.ggufQuants,
    queryFn: ({ signal }) => apiJson(ggufRoutes.quants, { signal }),
    refetchInterval: ({ state }) => (state.data?.download?.state === 'running' ? POLL_MS : false),
  });
  const { run, busy, failure } = useOneAction();
  const [dismissed, setDismissed] = useState(false);

  const act = (route: typeof ggufRoutes.selectQuant | typeof ggufRoutes.downloadQuant) => (quant: string) =>
    run(async () => {
      // A failure after a dismissed one would stay hidden without this reset.
      setDismissed(false);
      await apiJson(route, { json: { quant } });
      await refetch();
      await queryClient.invalidateQueries({ queryKey: queryKeys.engines });
    });

  const jobFailed = data?.download?.state === 'failed';
  return {
    status: data,
    busy: busy || data?.download?.state === 'running',
    failed: !dismissed && (failure !== undefined || jobFailed),
    detail: failure?.reason ?? data?.download?.error ?? undefined,
    // A failed job stays in the fetched status, so dismissing it needs a flag of its own.
    dismiss: () => setDismissed(true),
    select: act(ggufRoutes.selectQuant),
    download: act(ggufRoutes.downloadQuant),
  };
}
