import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { GGUF_ENGINE } from '#shared/utils/models-and-engines.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { GgufQuantStatus } from '#shared/wire/engines.ts';

const PATH = `/engines/${GGUF_ENGINE}/quants`;
const POLL_MS = 1500;

/** The sizes in which the weights of an engine come, and what is done about them. */
export function useGgufQuants() {
  const { data, refetch } = useQuery({
    queryKey: queryKeys.ggufQuants,
    queryFn: ({ signal }) => apiJson<GgufQuantStatus>(PATH, { signal }),
    refetchInterval: ({ state }) => (state.data?.download?.state === 'running' ? POLL_MS : false),
  });
  const { run, busy, failure } = useOneAction();
  const [dismissed, setDismissed] = useState(false);

  const act = (action: 'select' | 'download') => (quant: string) =>
    run(async () => {
      setDismissed(false);
      await apiJson(`${PATH}/${action}`, { method: 'POST', body: JSON.stringify({ quant }) });
      await refetch();
      await queryClient.invalidateQueries({ queryKey: queryKeys.engines });
    });

  const jobFailed = data?.download?.state === 'failed';
  return {
    status: data,
    busy: busy || data?.download?.state === 'running',
    failed: !dismissed && (failure !== undefined || jobFailed),
    detail: failure?.reason ?? data?.download?.error ?? undefined,
    dismiss: () => setDismissed(true),
    select: act('select'),
    download: act('download'),
  };
}
