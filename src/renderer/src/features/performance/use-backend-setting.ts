import { useQuery, type QueryKey } from '@tanstack/react-query';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

interface BackendSetting<State, Change> {
  read: (asked: { signal: AbortSignal }) => Promise<State>;
  /** Answers with the new state. */
  write: (change: Change) => Promise<State>;
}

/** A setting that the backend keeps. A failed change leaves the old state. */
export function useBackendSetting<State, Change>(queryKey: QueryKey, { read, write }: BackendSetting<State, Change>) {
  const {
    data: state,
    isError,
    isLoading,
    refetch,
  } = useQuery({
    queryKey,
    queryFn: ({ signal }) => read({ signal }),
    enabled: useBackendReachable(),
  });
  const { run, busy, failure, dismiss } = useOneAction();

  const change = (wish: Change) =>
    run(async () => {
      const next = await write(wish);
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
