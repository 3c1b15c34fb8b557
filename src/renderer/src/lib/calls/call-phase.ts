import type { CallRecord } from '#shared/wire/calls.ts';

/** The stages of every call, in their order. */
export const CALL_PHASES = ['dialing', 'ringing', 'in_call', 'ended'] as const;
export type CallPhase = (typeof CALL_PHASES)[number];

/** By the words of backends and telephone networks. */
const PHASE_BY_STATUS = new Map<string, CallPhase>([
  ['queued', 'dialing'],
  ['initiated', 'dialing'],
  ['dialing', 'dialing'],
  ['ringing', 'ringing'],
  ['answered', 'in_call'],
  ['in_progress', 'in_call'],
  ['in_call', 'in_call'],
  ['active', 'in_call'],
  ['completed', 'ended'],
  ['ended', 'ended'],
  ['failed', 'ended'],
  ['busy', 'ended'],
  ['no_answer', 'ended'],
  ['canceled', 'ended'],
  ['cancelled', 'ended'],
  ['hung_up', 'ended'],
]);

const wordOf = (status: string | null | undefined) => (status ?? '').toLowerCase().replace(/[\s-]+/g, '_');

export const callPhase = (status: string | null | undefined): CallPhase =>
  PHASE_BY_STATUS.get(wordOf(status)) ?? 'dialing';

const UNANSWERED = ['busy', 'no_answer', 'canceled'] as const;

/** Why nobody was spoken with, where the backend tells. */
export const whyUnanswered = (status: string): (typeof UNANSWERED)[number] | undefined =>
  UNANSWERED.find((one) => one === wordOf(status).replace('cancelled', 'canceled'));

/** Not over yet, as far as its record tells. */
export const isLiveCall = ({ status, ended_at }: Pick<CallRecord, 'status' | 'ended_at'>): boolean =>
  callPhase(status) !== 'ended' && (ended_at ?? null) === null;
