import { useQuery, type QueryKey } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

/** A setting that the backend keeps: every change is answered with the new state, and a failed one leaves the old. */
export function useBackendSetting<State extends object>(path: string, queryKey: QueryKey) {
  const {
    data: state,
    isError,
    isLoading,
    refetch,
  } = useQuery({
    queryKey,
    queryFn: ({ signal }) => apiJson<State>(path, { signal }),
    enabled: useBackendReachable(),
  });
  const { run, busy, failure, dismiss } = useOneAction();

  const change = (body: Partial<State>) =>
    run(async () => {
      const next = await apiJson<State>(path, { method: 'PUT', body: JSON.stringify(body) });
      // An answer from before the change must not come after it.
      await queryClient.cancelQueries({ queryKey });
      queryClient.setQueryData(queryKey, next);
    });

  return { state, isLoading, busy, failure, failed: isError || failure !== undefined, change, dismiss, refetch };
}

/** Reads settings again, and takes back what is said of their failed changes once all could be read. */
export async function readAgain(...settings: Pick<ReturnType<typeof useBackendSetting>, 'refetch' | 'dismiss'>[]) {
  const answers = await Promise.all(settings.map(({ refetch }) => refetch()));
  if (answers.every(({ isSuccess }) => isSuccess)) for (const { dismiss } of settings) dismiss();
}
