import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { CallRecord, NewCallRequest } from '#shared/wire/calls.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { callsUnavailable, startCall } from '#page/lib/calls/calls-api.ts';
import { toast } from '#page/lib/toast.ts';

const placed = new Map<string, NewCallRequest>();

/** What a call was placed with since the page was loaded: its record hides the number. */
export const placedWith = (callId: string): NewCallRequest | undefined => placed.get(callId);

/** Phones somebody. The new call heads the list before that is read again. */
export function useStartCall(onStarted: (call: CallRecord) => void) {
  const { t } = useTranslation();
  const client = useQueryClient();
  const { isPending, mutateAsync } = useMutation({
    mutationFn: startCall,
    onSuccess: (call, request) => {
      client.setQueryData<CallRecord[]>(queryKeys.callList, (calls = []) => [
        call,
        ...calls.filter(({ id }) => id !== call.id),
      ]);
      client.setQueryData(queryKeys.call(call.id), call);
      placed.set(call.id, request);
      onStarted(call);
    },
    onError: (error) => {
      toast.error(t('calls.start_failed', { message: describeError(error) }));
      if (callsUnavailable(error)) void client.invalidateQueries({ queryKey: queryKeys.callReadiness });
      // The telephone may ring all the same: an answer can be lost on its way back.
      void client.invalidateQueries({ queryKey: queryKeys.callList });
    },
  });
  return {
    starting: isPending,
    start: (request: NewCallRequest): Promise<unknown> => mutateAsync(request).catch(() => {}),
  };
}
