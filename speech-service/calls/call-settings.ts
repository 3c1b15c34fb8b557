/*
 * Reads and changes the settings for phone calls, and derives from them what a call starts with:
 * the agent's task and the first line. Stored choices are laid over the usual values at each read,
 * so a change holds for whatever is asked next. A change is checked in full before anything is
 * stored or announced.
 */
import type { CallSettings } from '#shared/wire/calls.ts';
import { callerName, renderDisclosure, USUAL_DISCLOSURE } from '#shared/utils/call-disclosure.ts';
import { isPhoneNumber } from '#shared/utils/phone-number.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Profile } from '../studio/voices.ts';
import { say } from '../texts.ts';
import type { KeptCall } from './call-records.ts';
import type { Task } from './agent-words.ts';

const USUAL_SETTINGS: CallSettings = {
  disclosure_template: '',
  user_name: '',
  inbound_mode: 'greeting',
  inbound_brief: '',
  allow_remote_control: false,
  from_number: '',
};

export const callSettings = ({ preferences }: Service): CallSettings => ({
  ...USUAL_SETTINGS,
  ...preferences.choices.calls,
});

type Changes = { [Name in keyof CallSettings]?: CallSettings[Name] | undefined };

export async function changeCallSettings(service: Service, changes: Changes): Promise<CallSettings> {
  // An empty number passes the check below, so the number can be cleared.
  const from_number = changes.from_number?.trim();
  if (from_number && !isPhoneNumber(from_number))
    throw new Refusal(422, say('The number to call from needs a + and its country code'));
  // Only the switch to greeting is checked. As greeting is also the usual mode, a service without
  // stored choices counts as greeting already.
  const greets = changes.inbound_mode === 'greeting' && callSettings(service).inbound_mode !== 'greeting';
  const whyNot = greets && service.calls.lineFor(service).whyNoGreeting();
  if (whyNot) throw new Refusal(409, whyNot);
  const given = withoutGaps({ ...changes, from_number });
  // Merged into the stored choices alone, so usual values aren't written down with them.
  await service.preferences.change(({ calls }) => ({ calls: { ...calls, ...given } }));
  service.announce('calls');
  return callSettings(service);
}

/** What the agent has to know about a call. */
export const taskOf = (
  service: Service,
  { direction, brief, created_at }: Pick<KeptCall, 'direction' | 'brief' | 'created_at'>,
): Task => ({
  direction,
  brief,
  clientName: callSettings(service).user_name?.trim() ?? '',
  begunAt: new Date(Number(created_at) * 1000),
});

/** What is said first to whoever is called. */
export function firstLineFor(service: Service, voice: Profile, wished: string | undefined): string {
  // An empty wish counts as one: it gives no first line, while undefined gives the disclosure.
  if (wished !== undefined) return wished.trim();
  const { disclosure_template, user_name } = callSettings(service);
  return renderDisclosure(disclosure_template?.trim() || USUAL_DISCLOSURE, callerName(user_name, voice));
}
