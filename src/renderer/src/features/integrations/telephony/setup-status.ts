import type { CallReadinessId, CallReadinessItem, CallSettings } from '#shared/wire/calls.ts';
import { tr } from '#page/i18n/index.ts';
import type { RecentCallOutcome, TwilioState } from '#shared/wire/telephony.ts';

export const setupSteps = ['account', 'tunnel', 'number', 'voice'] as const;
export type SetupStep = (typeof setupSteps)[number];
export type StepStatus = 'done' | 'todo' | 'blocked';

/** These calls came all the way through. */
const ANSWERED = new Set<string>([
  'completed',
  'in_progress',
  'caller_hung_up',
  'time_limit',
  'synthesis_failed',
  'engine_unavailable',
] satisfies RecentCallOutcome[]);

/** How far each step is, by what is saved rather than typed. */
export function stepStatuses(state: TwilioState, settings: CallSettings | undefined): Record<SetupStep, StepStatus> {
  const answered = state.calls.recent.some(({ outcome }) => ANSWERED.has(outcome));
  const done = (is: boolean): StepStatus => (is ? 'done' : 'todo');
  return {
    account: done(Boolean(state.account_sid) && state.has_auth_token && !state.account_refused),
    tunnel: done(Boolean(state.public_base_url)),
    number: state.webhook_url ? done(answered) : 'blocked',
    voice: done(!lacksGreeting(state, settings) && (Boolean(state.greeting) || settings?.inbound_mode === 'agent')),
  };
}

/** The agent is to answer and can't yet, and there is nothing else that callers could hear. */
export const lacksGreeting = ({ missing }: TwilioState, settings: CallSettings | undefined): boolean =>
  settings?.inbound_mode === 'agent' && missing.includes('greeting');

/** Where to go on. Nobody has anything to do in the number's step once it only waits for its first call. */
export const nextStep = (statuses: Record<SetupStep, StepStatus>): SetupStep =>
  setupSteps.find((step) => statuses[step] === 'blocked' || (statuses[step] === 'todo' && step !== 'number')) ??
  'account';

export type OverallStatus = 'setup' | 'ready' | 'live' | 'attention';

export function overallStatus({ enabled, listener, missing, account_refused }: TwilioState): OverallStatus {
  if (enabled) return listener.running && missing.length === 0 && !account_refused ? 'live' : 'attention';
  return missing.length === 0 ? 'ready' : 'setup';
}

const CHECKS = ['credentials', 'tunnel', 'number', 'llm', 'asr', 'voice'] as const satisfies CallReadinessId[];
const isKnown = ({ id }: CallReadinessItem) => (CHECKS as readonly string[]).includes(id);

/** What the backend has checked; from one that checks nothing, what the steps tell. */
export function checklist(
  readiness: readonly CallReadinessItem[] | undefined,
  { account, tunnel, number, voice }: Record<SetupStep, StepStatus>,
): readonly CallReadinessItem[] {
  // The backend asks only for a voice; this row also stands for the greeting, and leads to the step with both.
  const withGreeting = (item: CallReadinessItem): CallReadinessItem =>
    item.id === 'voice' && item.ok && voice !== 'done'
      ? { ...item, ok: false, detail: tr('twilioIntegration.error_missing_greeting') }
      : item;
  if (readiness) return readiness.filter(isKnown).map(withGreeting);
  return [
    { id: 'credentials', ok: account === 'done' },
    { id: 'tunnel', ok: tunnel === 'done' },
    { id: 'number', ok: number === 'done' },
    { id: 'voice', ok: voice === 'done' },
  ];
}
