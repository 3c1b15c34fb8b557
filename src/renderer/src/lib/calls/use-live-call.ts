import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import type { CallRecord } from '#shared/wire/calls.ts';
import { queryKeys } from '../api/query-keys.ts';
import type { CallEvent } from './call-event.ts';
import { stampToMs } from '../format/relative-time.ts';
import { callPhase, isLiveCall } from './call-phase.ts';
import { followCall, type CallStreamState } from './call-stream.ts';
import { callsUnavailable, getCall } from './calls-api.ts';
import { initialLiveState, liveCallReducer, type LiveCallAction, type LiveCallState } from './live-call-state.ts';

/** How often the record is read while the events alone don't tell how the call does. */
const CATCH_UP_MS = 2000;
/** A summary that hasn't come by then won't. */
const SUMMARY_WAIT_MS = 120_000;

export interface LiveCall {
  /** Null until it is loaded. */
  call: CallRecord | null;
  state: LiveCallState;
  /** `open` only once the page also knows what it missed. */
  stream: CallStreamState;
  error: Error | null;
  /** When it was answered, in epoch milliseconds. */
  answeredAt: number | null;
  /** It is over, and what became of it is still being written. */
  awaitsSummary: boolean;
  /** The backend has accepted to hang up, which some providers take a while for. */
  hungUp: boolean;
  /** The backend has accepted who speaks. */
  setTakeover: (enabled: boolean) => void;
  /** The backend has accepted to hang up: the end is looked for, even if no event tells of it. */
  expectEnd: () => void;
}

interface Followed {
  callId: string | null;
  state: LiveCallState;
  stream: CallStreamState;
  /** The stream has broken at least once. */
  broken: boolean;
  /** When the record was read that has been merged. Each answer counts, also one that equals the last. */
  mergedAt: number;
  /** A record that was read before this moment may lack something. */
  readSince: number;
  firstInCall: number | null;
  hungUp: boolean;
}

const follow = (callId: string | null): Followed => ({
  callId,
  state: initialLiveState(),
  stream: 'idle',
  broken: false,
  mergedAt: 0,
  readSince: 0,
  firstInCall: null,
  hungUp: false,
});

/** The call had ended a moment before its record was read, which says nothing of what became of it. */
function summaryIsDue({ ended, summary, endedAt }: LiveCallState, readAt: number): boolean {
  const end = stampToMs(endedAt);
  return ended && !summary && end !== null && readAt - end < SUMMARY_WAIT_MS;
}

function applied(now: Followed, action: LiveCallAction, at: number): Partial<Followed> {
  const state = liveCallReducer(now.state, action);
  return { state, firstInCall: now.firstInCall ?? (callPhase(state.status) === 'in_call' ? at : null) };
}

/**
 * Follows the call with this id, from its record and its events. What a list has told of it stands in for a record that
 * can't be read: whoever is on a call must be able to end it.
 */
export function useLiveCall(callId: string | null, listed?: CallRecord): LiveCall {
  const client = useQueryClient();
  const [held, setHeld] = useState(() => follow(callId));
  if (held.callId !== callId) setHeld(follow(callId));
  const { state, stream, broken, mergedAt, readSince, firstInCall, hungUp } =
    held.callId === callId ? held : follow(callId);

  /** What comes late, for a call that is no longer followed, changes nothing. */
  const change = (id: string | null, update: (now: Followed) => Partial<Followed>) =>
    setHeld((now) => (now.callId === id ? { ...now, ...update(now) } : now));
  const apply = (id: string | null, action: LiveCallAction) => change(id, (now) => applied(now, action, Date.now()));

  const query = useQuery({
    queryKey: queryKeys.call(callId ?? ''),
    queryFn: ({ signal }) => getCall(callId!, signal),
    enabled: callId !== null,
    initialData: listed && listed.id === callId && isLiveCall(listed) ? listed : undefined,
    refetchInterval: ({ state: { error, dataUpdatedAt } }) => {
      const missing = stream === 'open' && dataUpdatedAt < readSince;
      const wanted = state.ended ? summaryIsDue(state, dataUpdatedAt) : hungUp || missing;
      return wanted || (error && !callsUnavailable(error)) ? CATCH_UP_MS : false;
    },
  });
  const call = query.data?.id === callId ? query.data : null;
  const live = call !== null && isLiveCall(call) && !state.ended;
  const readAt = query.dataUpdatedAt;
  if (call && readAt !== mergedAt)
    change(callId, (now) => ({ ...applied(now, { type: 'snapshot', call }, readAt), mergedAt: readAt }));

  const hear = useEffectEvent((id: string, event: CallEvent) => {
    apply(id, { type: 'event', event });
    const over = event.type === 'status' && callPhase(event.status) === 'ended';
    if (over || event.type === 'outcome' || event.type === 'ended')
      void client.invalidateQueries({ queryKey: queryKeys.calls });
  });
  const tellStream = useEffectEvent((id: string, next: CallStreamState) => {
    const breaks = next === 'reconnecting' || next === 'closed';
    change(id, (now) => ({ stream: next, broken: now.broken || breaks }));
    if (breaks) apply(id, { type: 'interrupted' });
  });
  const resync = useEffectEvent((id: string) => {
    change(id, () => ({ readSince: Date.now() }));
    void query.refetch();
  });
  useEffect(() => {
    if (!callId || !live) return;
    const stop = followCall(callId, {
      onState: (next) => tellStream(callId, next),
      onEvent: (event) => hear(callId, event),
      onResync: () => resync(callId),
    });
    return () => {
      stop();
      tellStream(callId, 'idle');
    };
  }, [callId, live]);

  const catchingUp = broken && stream === 'open' && readAt < readSince;
  return {
    call,
    state,
    stream: catchingUp ? 'reconnecting' : stream,
    error: query.error,
    answeredAt: stampToMs(call?.started_at) ?? firstInCall,
    awaitsSummary: summaryIsDue(state, readAt),
    hungUp,
    setTakeover: (enabled) => {
      apply(callId, { type: 'takeover', enabled });
      // A record that was asked for before would take it back.
      void query.refetch();
    },
    expectEnd: () => {
      change(callId, () => ({ hungUp: true }));
      void query.refetch();
    },
  };
}
