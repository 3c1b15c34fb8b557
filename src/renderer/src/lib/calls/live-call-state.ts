import type { CallAgentState, CallLine, CallRecord } from '#shared/wire/calls.ts';
import type { TimeStamp } from '#shared/wire/time-stamp.ts';
import type { CallEvent } from './call-event.ts';
import { CALL_PHASES, callPhase, isLiveCall } from './call-phase.ts';

/** What is known of a call that is followed. Records and events feed it in any order, overlapping and with gaps. */
export interface LiveCallState {
  /** In the backend's own words. */
  status: string;
  /** Null when nobody knows, as after a gap in the events, and once the call is over. */
  agentState: CallAgentState | null;
  /** Of each speaker, one line at most isn't final yet. */
  lines: readonly CallLine[];
  outcome: string | null;
  summary: string | null;
  /** Never goes back. */
  ended: boolean;
  takeover: boolean;
  durationS: number | null;
  endedAt: TimeStamp | null;
}

export type LiveCallAction =
  | { type: 'takeover'; enabled: boolean }
  | { type: 'snapshot'; call: CallRecord }
  | { type: 'event'; event: CallEvent }
  /** The events broke off. */
  | { type: 'interrupted' };

const nothingKnown: LiveCallState = {
  status: 'dialing',
  agentState: null,
  lines: [],
  outcome: null,
  summary: null,
  ended: false,
  takeover: false,
  durationS: null,
  endedAt: null,
};

export const initialLiveState = (): LiveCallState => nothingKnown;

const isFinal = ({ final }: CallLine) => final !== false;
const settled = (line: CallLine): CallLine => ({ ...line, final: true });

const sameLine = (a: CallLine, b: CallLine) =>
  a.speaker === b.speaker && a.text === b.text && Math.abs(a.t - b.t) < 0.001;

/** A line that is still being recognised is replaced by whatever comes next from its speaker. It may come to nothing. */
function withLine(lines: readonly CallLine[], line: CallLine): readonly CallLine[] {
  const pending = lines.findIndex((one) => !isFinal(one) && one.speaker === line.speaker);
  const known = isFinal(line) ? lines.some((one) => isFinal(one) && sameLine(one, line)) : !line.text.trim();
  if (known) return lines.filter((_, index) => index !== pending);
  return pending < 0 ? [...lines, line] : lines.with(pending, line);
}

/** The record's lines and those that were heard but aren't in it yet. */
function mergedLines(heard: readonly CallLine[], recorded: readonly CallLine[]): CallLine[] {
  const final: CallLine[] = [];
  // The record comes first: it has the right order of lines that begin at the same moment.
  for (const line of [...recorded.map(settled), ...heard.filter(isFinal)])
    if (!final.some((one) => sameLine(one, line))) final.push(line);
  final.sort((a, b) => a.t - b.t);
  const pending = heard.filter(
    (line) => !isFinal(line) && !final.some(({ speaker, t }) => speaker === line.speaker && t >= line.t),
  );
  return [...final, ...pending];
}

/** Over, and all that was said is written down. */
const isConcluded = (call: CallRecord) =>
  !isLiveCall(call) && call.transcript !== undefined && Boolean(call.summary ?? call.outcome);

const earlier = (status: string, than: string) =>
  CALL_PHASES.indexOf(callPhase(status)) < CALL_PHASES.indexOf(callPhase(than));

function withSnapshot(state: LiveCallState, call: CallRecord): LiveCallState {
  const ended = state.ended || !isLiveCall(call);
  const lines = mergedLines(state.lines, call.transcript ?? []);
  return {
    // A record may be older than the events that came while it was on its way: a call never goes back.
    status: call.status && !earlier(call.status, state.status) ? call.status : state.status,
    agentState: ended ? null : state.agentState,
    // What was still being recognised is in the record by then, or was nothing.
    lines: isConcluded(call) ? lines.filter(isFinal) : lines,
    outcome: call.outcome ?? state.outcome,
    summary: call.summary ?? state.summary,
    ended,
    takeover: call.takeover ?? state.takeover,
    durationS: call.duration_s ?? state.durationS,
    endedAt: call.ended_at ?? state.endedAt,
  };
}

function withEnd(state: LiveCallState, event: CallEvent & { type: 'ended' }): LiveCallState {
  const closed: LiveCallState = {
    ...state,
    ended: true,
    agentState: null,
    takeover: false,
    status: event.status ?? (callPhase(state.status) === 'ended' ? state.status : 'completed'),
    durationS: event.duration_s ?? state.durationS,
    endedAt: event.ended_at ?? state.endedAt ?? Date.now() / 1000,
  };
  const last = event.call ? withSnapshot(closed, event.call) : closed;
  return { ...last, lines: last.lines.map(settled) };
}

function withEvent(state: LiveCallState, event: CallEvent): LiveCallState {
  switch (event.type) {
    case 'status': {
      const ended = state.ended || callPhase(event.status) === 'ended';
      return { ...state, status: event.status, ended, agentState: ended ? null : state.agentState };
    }
    case 'transcript': {
      const { speaker, text, t, final } = event;
      return { ...state, lines: withLine(state.lines, { speaker, text, t, final }) };
    }
    case 'agent_state':
      if (state.ended) return state;
      return { ...state, agentState: event.state, takeover: event.takeover ?? state.takeover };
    case 'outcome':
      return { ...state, outcome: event.outcome, summary: event.summary ?? state.summary };
    case 'ended':
      return withEnd(state, event);
  }
}

export function liveCallReducer(state: LiveCallState, action: LiveCallAction): LiveCallState {
  switch (action.type) {
    case 'takeover':
      return { ...state, takeover: action.enabled };
    case 'snapshot':
      return withSnapshot(state, action.call);
    case 'event':
      return withEvent(state, action.event);
    case 'interrupted':
      return { ...state, agentState: null };
  }
}
