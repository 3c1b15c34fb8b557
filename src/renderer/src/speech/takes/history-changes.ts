/*
 * Builds the mutation hooks through which takes in the history are deleted, cleared and starred.
 * Each passes its request and the key of its failure message to one shared hook, which invalidates
 * the history queries after success and shows a toast after failure.
 */
import { useMutation } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { clearHistory, deleteHistoryItem, setHistoryStarred } from '#page/lib/takes/history.ts';
import { toast } from '#page/lib/toast.ts';

type FailureKey = `clone.history_${'delete' | 'clear' | 'star'}_failed`;

/** The lists show a change once the backend has it. */
function useHistoryChange<Input>(change: (input: Input) => Promise<unknown>, failure: FailureKey) {
  return useMutation({
    mutationFn: change,
    // Returning the promise keeps the mutation pending until the active history queries have
    // refetched, so it doesn't settle while a list still shows the old state.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: queryKeys.history }),
    onError: (error) => void toast.error(tr(failure, { message: describeError(error) })),
  });
}

export const useDeleteHistoryItem = () => useHistoryChange(deleteHistoryItem, 'clone.history_delete_failed');
export const useClearHistory = () => useHistoryChange(clearHistory, 'clone.history_clear_failed');
export const useToggleStarred = () =>
  useHistoryChange(
    ({ id, starred }: { id: string; starred: boolean }) => setHistoryStarred(id, starred),
    'clone.history_star_failed',
  );
