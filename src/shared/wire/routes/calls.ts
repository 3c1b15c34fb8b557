/*
 * Describes phone calls that an agent holds: placing one, following it, speaking on it, taking it
 * over and ending it, along with the settings for all calls. With 'calls' as `guests`, other
 * devices may use a route only while they may make phone calls. `changeSettings` has no `guests`
 * and stays closed to them.
 */
import type { CallAnswer, CallEvent, CallList, CallReadinessItem, CallRecord, CallSettings } from '../calls.ts';
import { flag, number, oneOf, optional, text } from '../fields.ts';
import { type Events, gives, route } from '../route.ts';

/**
 * `max_minutes` must be given, so no call is asked for without a limit; `disclosure` may be left
 * out.
 */
export const place = route('POST /calls', {
  summary: 'Phone somebody, and have the agent talk with them',
  guests: 'calls',
  json: { to: text, brief: text, profile_id: text, disclosure: optional(text), max_minutes: number },
  gives: gives<CallAnswer>(),
});

export const list = route('GET /calls', {
  summary: 'Every call, newest first',
  guests: 'calls',
  query: { limit: optional(number) },
  gives: gives<CallList>(),
});

export const settings = route('GET /calls/settings', {
  summary: 'How calls are answered and begun',
  guests: 'calls',
  gives: gives<CallSettings>(),
});

/**
 * Each field may be left out, so { user_name: 'Ann' } alone is a full request. The answer holds
 * the settings, which saves reading them again.
 */
export const changeSettings = route('PUT /calls/settings', {
  summary: 'Change some of these settings',
  json: {
    disclosure_template: optional(text),
    user_name: optional(text),
    inbound_mode: optional(oneOf('greeting', 'agent')),
    inbound_brief: optional(text),
    allow_remote_control: optional(flag),
    from_number: optional(text),
  },
  gives: gives<CallSettings>(),
});

export const readiness = route('GET /calls/readiness', {
  summary: 'What calls need, and whether it is there',
  guests: 'calls',
  gives: gives<CallReadinessItem[]>(),
});

/**
 * '/calls/settings' and '/calls/readiness' fit this pattern too, so whatever matches addresses has
 * to prefer the fixed words to {id}.
 */
export const read = route('GET /calls/{id}', { summary: 'One call', guests: 'calls', gives: gives<CallRecord>() });

export const follow = route('GET /calls/{id}/events', {
  summary: 'Follow a call to its end',
  guests: 'calls',
  gives: gives<Events<CallEvent>>(),
});

export const say = route('POST /calls/{id}/say', {
  summary: 'Speak on a call',
  guests: 'calls',
  json: { text },
  gives: gives<object>(),
});

/**
 * One route serves both ways: `enabled` is true to take the call over and false to hand it back.
 */
export const takeOver = route('POST /calls/{id}/takeover', {
  summary: 'Take a call over from the agent, or hand it back',
  guests: 'calls',
  json: { enabled: flag },
  gives: gives<object>(),
});

export const hangUp = route('POST /calls/{id}/hangup', {
  summary: 'End a call',
  guests: 'calls',
  gives: gives<object>(),
});
