import type { CallAgentState, CallRecord, CallSpeaker } from '#shared/wire/calls.ts';
import { isRecord, recordIn } from '#shared/utils/parse-record.ts';
import type { TimeStamp } from '#shared/wire/time-stamp.ts';

/** What a call's event stream told, as far as it could be read: backends leave out fields. */
export type CallEvent =
  | { type: 'status'; status: string }
  | { type: 'transcript'; speaker: CallSpeaker; text: string; t: number; final: boolean }
  | { type: 'agent_state'; state: CallAgentState; takeover?: boolean }
  | { type: 'outcome'; outcome: string | null; summary: string | null }
  | { type: 'ended'; call?: CallRecord; status?: string; duration_s: number | null; ended_at?: TimeStamp };

export const EVENT_TYPES = ['status', 'transcript', 'agent_state', 'outcome', 'ended'] as const;

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
const numberOf = (value: unknown) => (typeof value === 'number' ? value : undefined);
const oneOf = <Value extends string>(values: readonly Value[], value: unknown) =>
  values.find((candidate) => candidate === value);

/** Reads one message. Its own `type` counts before the stream's name for it, which is "message" when it has none. */
export function parseCallEvent(data: string, name?: string): CallEvent | undefined {
  const fields = recordIn(data);
  if (!fields) return undefined;
  switch (textOf(fields['type']) ?? name) {
    case 'status': {
      const status = textOf(fields['status']);
      return status === undefined ? undefined : { type: 'status', status };
    }
    case 'transcript': {
      const speaker = oneOf(['agent', 'caller'], fields['speaker']);
      const text = textOf(fields['text']);
      if (!speaker || text === undefined) return undefined;
      return { type: 'transcript', speaker, text, t: numberOf(fields['t']) ?? 0, final: fields['final'] !== false };
    }
    case 'agent_state': {
      const state = oneOf(['listening', 'thinking', 'speaking'], fields['state'] ?? fields['agent_state']);
      const { takeover } = fields;
      return state && { type: 'agent_state', state, ...(typeof takeover === 'boolean' && { takeover }) };
    }
    case 'outcome':
      return {
        type: 'outcome',
        outcome: textOf(fields['outcome']) ?? null,
        summary: textOf(fields['summary']) ?? null,
      };
    case 'ended': {
      const { call } = fields;
      return {
        type: 'ended',
        call: isRecord(call) ? (call as unknown as CallRecord) : undefined,
        status: textOf(fields['status']),
        duration_s: numberOf(fields['duration_s']) ?? null,
        ended_at: textOf(fields['ended_at']) ?? numberOf(fields['ended_at']),
      };
    }
    default:
      return undefined;
  }
}
