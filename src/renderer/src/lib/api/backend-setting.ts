import { useQuery, type QueryKey } from '@tanstack/react-query';
import { useBackendReachable } from '../backend/status.ts';
import { useOneAction } from '../hooks/use-one-action.ts';
import { queryClient } from './query-client.ts';

/** What the backend has answered to a change is known from now on. An answer from before the change can't come after it. */
export async function keepAnswer<State>(
  queryKey: QueryKey,
  answer: State | ((known: State | undefined) => State | undefined),
): Promise<void> {
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData<State>(queryKey, answer);
}

interface BackendSetting<State, Change> {
  read: (asked: { signal: AbortSignal }) => Promise<State>;
  /** Answers with the new state; with nothing where nothing was changed after all. */
  write: (change: Change) => Promise<State | undefined>;
}

/** A setting that the backend keeps. A failed change leaves the old state. */
export function useBackendSetting<State, Change>(queryKey: QueryKey, { read, write }: BackendSetting<State, Change>) {
  const reading = useQuery({
    queryKey,
    queryFn: ({ signal }) => read({ signal }),
    enabled: useBackendReachable(),
  });
  const { data: state, error, isError, isLoading, isPending, refetch } = reading;
  const { run, ...action } = useOneAction();

  /** Gives what went wrong, if anything did. The name tells changes apart, where there are several. */
  const change = (wish: Change, name?: string) =>
    run(async () => {
      const next = await write(wish);
      if (next !== undefined) await keepAnswer(queryKey, next);
    }, name);

  return {
    ...action,
    state,
    /** Why it can't be read. */
    error,
    isLoading,
    isPending,
    failed: isError || action.failure !== undefined,
    change,
    refetch,
  };
}

interface Read {
  refetch: () => Promise<{ isSuccess: boolean }>;
  /** Takes back what is said of a failed change. */
  dismiss?: () => void;
}

/** Reads settings again, and takes back what is said of their failed changes once all could be read. */
export async function readAgain(...settings: Read[]): Promise<void> {
  const answers = await Promise.all(settings.map(({ refetch }) => refetch()));
  if (answers.every(({ isSuccess }) => isSuccess)) for (const { dismiss } of settings) dismiss?.();
}
