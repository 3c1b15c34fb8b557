import type { TimeStamp } from './time-stamp.ts';

export type CallSpeaker = 'agent' | 'caller';
export type CallOutcome = 'booked' | 'done' | 'not_done' | 'needs_you' | 'failed';
export type CallAgentState = 'listening' | 'thinking' | 'speaking';

/** How a call that is over came to its end. */
export type CallEnd = 'completed' | 'failed' | 'busy' | 'no_answer' | 'canceled';
export type CallStatus = 'queued' | 'ringing' | 'in_progress' | CallEnd;

export interface CallLine {
  speaker: CallSpeaker;
  text: string;
  /** Seconds into the call. */
  t: number;
  /** False while it is still being recognised; in live events only. */
  final?: boolean;
}

/** One phone call. The number of the other side is only ever told masked. */
export interface CallRecord {
  id: string;
  /** A `CallStatus` from the built-in service; others write it in their own words. */
  status: string;
  direction: 'inbound' | 'outbound';
  to_masked: string;
  brief: string;
  profile_id?: string;
  max_minutes?: number;
  created_at: TimeStamp;
  /** When it was answered. */
  started_at?: TimeStamp;
  ended_at: TimeStamp | null;
  duration_s: number | null;
  outcome: string | null;
  summary: string | null;
  /** Whether a person speaks in the agent's place. */
  takeover?: boolean;
  transcript?: CallLine[];
}

export interface NewCallRequest {
  /** "+", country code and subscriber number. */
  to: string;
  brief: string;
  profile_id: string;
  /** The first line. Absent: that of the settings; empty: none. */
  disclosure?: string;
  max_minutes: number;
}

export interface CallSettings {
  /** May hold `{name}`. Not every backend keeps it. */
  disclosure_template?: string;
  user_name?: string;
  inbound_mode: 'greeting' | 'agent';
  inbound_brief: string;
  allow_remote_control: boolean;
  from_number: string;
}

export type CallReadinessId = 'credentials' | 'tunnel' | 'number' | 'llm' | 'asr' | 'voice';

/** One thing that calls need. */
export interface CallReadinessItem {
  id: CallReadinessId;
  ok: boolean;
  detail?: string;
}

/** What the event stream of a call tells, each under its type as the event's name. */
export type CallEvent =
  | { type: 'status'; status: string }
  | { type: 'transcript'; speaker: CallSpeaker; text: string; t: number; final: boolean }
  | { type: 'agent_state'; state: CallAgentState; takeover: boolean }
  | { type: 'outcome'; outcome: string | null; summary: string | null }
  | { type: 'ended'; call: CallRecord; status: string; duration_s: number | null; ended_at: TimeStamp | null };

export interface CallAnswer {
  call: CallRecord;
}

export interface CallList {
  calls: CallRecord[];
}
