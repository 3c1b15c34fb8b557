import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { CallRecord, NewCallRequest } from '#shared/wire/calls.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { callsUnavailable, startCall } from '#page/lib/calls/calls-api.ts';
import { toast } from '#page/lib/toast.ts';

const placed = new Map<string, NewCallRequest>();

/** What a call was placed with since the page was loaded: its record hides the number. */
export const placedWith = (callId: string): NewCallRequest | undefined => placed.get(callId);

interface Start {
  underWay: AbortController | null;
  last: CallRecord | null;
}
/** A start goes on while another page is open, and whoever comes back must not phone the same person twice. */
const startStore = createStore<Start>(() => ({ underWay: null, last: null }));

/** Phones somebody. The new call heads the list before that is read again. */
export function useStartCall(onStarted: (call: CallRecord) => void) {
  const { t } = useTranslation();
  const client = useQueryClient();
  const starting = useStore(startStore, ({ underWay }) => underWay !== null);
  const tell = useEffectEvent(onStarted);
  useEffect(
    () =>
      startStore.subscribe(({ last }, before) => {
        if (last && last !== before.last) tell(last);
      }),
    [],
  );

  /** `onPlaced` also runs when the page is no longer open by then. */
  async function start(request: NewCallRequest, onPlaced: () => void): Promise<void> {
    if (startStore.getState().underWay) return;
    const underWay = new AbortController();
    startStore.setState({ underWay });
    try {
      const call = await startCall(request, underWay.signal);
      client.setQueryData<CallRecord[]>(queryKeys.callList, (calls = []) => [
        call,
        ...calls.filter(({ id }) => id !== call.id),
      ]);
      client.setQueryData(queryKeys.call(call.id), call);
      placed.set(call.id, request);
      onPlaced();
      startStore.setState({ underWay: null, last: call });
    } catch (error) {
      startStore.setState({ underWay: null });
      if (!underWay.signal.aborted) toast.error(t('calls.start_failed', { message: describeError(error) }));
      if (callsUnavailable(error)) void client.invalidateQueries({ queryKey: queryKeys.callReadiness });
      // The telephone may ring all the same: an answer can be lost on its way back.
      void client.invalidateQueries({ queryKey: queryKeys.callList });
    }
  }
  return { starting, start, cancel: () => startStore.getState().underWay?.abort() };
}
