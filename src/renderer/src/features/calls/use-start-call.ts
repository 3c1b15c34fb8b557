import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { CallRecord, NewCallRequest } from '#shared/wire/calls.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { callsUnavailable, hangUp, listCalls, startCall } from '#page/lib/calls/calls-api.ts';
import { toast } from '#page/lib/toast.ts';

/** So long whoever has given up a call waits for the next one, at most. */
const LIST_MS = 8000;

const placed = new Map<string, NewCallRequest>();

/** What a call was placed with since the page was loaded: its record hides the number. */
export const placedWith = (callId: string): NewCallRequest | undefined => placed.get(callId);

interface Start {
  underWay: AbortController | null;
  last: CallRecord | null;
}
/** A start goes on while another page is open, and whoever comes back must not phone the same person twice. */
const startStore = createStore<Start>(() => ({ underWay: null, last: null }));

/** The answer was on its way when the call was given up: the telephone rings, and only the list knows which it is. */
async function endGivenUp({ brief }: NewCallRequest, before: readonly CallRecord[]): Promise<void> {
  const known = new Set(before.map(({ id }) => id));
  const given = (await listCalls(AbortSignal.timeout(LIST_MS))).filter(
    (call) => !known.has(call.id) && call.direction === 'outbound' && call.brief === brief && isLiveCall(call),
  );
  await Promise.all(given.map(({ id }) => hangUp(id)));
}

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
    const { signal } = underWay;
    const before = client.getQueryData<CallRecord[]>(queryKeys.callList) ?? [];
    startStore.setState({ underWay });
    try {
      const call = await startCall(request, signal);
      signal.throwIfAborted();
      client.setQueryData<CallRecord[]>(queryKeys.callList, (calls = []) => [
        call,
        ...calls.filter(({ id }) => id !== call.id),
      ]);
      client.setQueryData(queryKeys.call(call.id), call);
      placed.set(call.id, request);
      onPlaced();
      startStore.setState({ underWay: null, last: call });
    } catch (error) {
      // What can't be ended now shows in the list, with its own button.
      if (signal.aborted) await endGivenUp(request, before).catch(() => undefined);
      startStore.setState({ underWay: null });
      if (!signal.aborted) toast.error(t('calls.start_failed', { message: describeError(error) }));
      if (callsUnavailable(error)) void client.invalidateQueries({ queryKey: queryKeys.callReadiness });
      // The telephone may ring all the same: an answer can be lost on its way back.
      void client.invalidateQueries({ queryKey: queryKeys.callList });
    }
  }
  return { starting, start, cancel: () => startStore.getState().underWay?.abort() };
}
