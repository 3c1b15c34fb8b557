/*
 * Lets callers place phone calls, follow them and step in while they run. `service.calls` holds
 * the calls and their records, which the routes reach by the id in the path. Placing a call
 * answers only once its record is written, so the id in the answer can be used for the other
 * routes. Settings and readiness stand apart from any single call.
 */
import type { CallAnswer, CallList, CallRecord } from '#shared/wire/calls.ts';
import { changeCallSettings, callSettings } from '../calls/call-settings.ts';
import { placeCall } from '../calls/place-call.ts';
import { callReadiness } from '../calls/readiness.ts';
import { flag, number, oneOf, optional, text } from '../http/fields.ts';
import { followEvents } from '../http/reply.ts';
import { jsonRoute, route } from '../http/route.ts';
import { guestsMayCall } from '../sharing/guest-rights.ts';

/**
 * Holds where the query names no usable limit: an absent one, 0 and a word all come out as 0 or
 * NaN, and `||` replaces both.
 */
const USUAL_LIMIT = 50;

/**
 * Whether guests may use a route is left to `guestsMayCall`, the same for all of them but one:
 * changing the settings has just a summary and so no such rule.
 */
export const calls = [
  jsonRoute(
    'POST /calls',
    { summary: 'Phone somebody, and have the agent talk with them', guests: guestsMayCall },
    { to: text, brief: text, profile_id: text, disclosure: optional(text), max_minutes: number },
    async ({ service, signal }, order): Promise<CallAnswer> => {
      // The signal goes along, so the placing can notice that the caller has gone.
      const call = await placeCall(service, order, signal);
      // Whoever knows of it finds it again, whatever happens next.
      await service.calls.records.written();
      return { call };
    },
  ),

  route(
    'GET /calls',
    { summary: 'Every call, newest first', guests: guestsMayCall },
    ({ service, query }): CallList => ({
      calls: service.calls.list.slice(0, Number(query.get('limit')) || USUAL_LIMIT),
    }),
  ),

  route('GET /calls/settings', { summary: 'How calls are answered and begun', guests: guestsMayCall }, ({ service }) =>
    callSettings(service),
  ),

  jsonRoute(
    'PUT /calls/settings',
    'Change some of these settings',
    {
      disclosure_template: optional(text),
      user_name: optional(text),
      inbound_mode: optional(oneOf('greeting', 'agent')),
      inbound_brief: optional(text),
      allow_remote_control: optional(flag),
      from_number: optional(text),
    },
    ({ service }, changes) => changeCallSettings(service, changes),
  ),

  route(
    'GET /calls/readiness',
    { summary: 'What calls need, and whether it is there', guests: guestsMayCall },
    ({ service }) => callReadiness(service),
  ),

  route('GET /calls/{id}', { summary: 'One call', guests: guestsMayCall }, ({ service, params }): CallRecord =>
    service.calls.record(params['id']!),
  ),

  route(
    'GET /calls/{id}/events',
    { summary: 'Follow a call to its end', guests: guestsMayCall },
    ({ service, params }) => followEvents(service.calls.events(params['id']!)),
  ),

  jsonRoute(
    'POST /calls/{id}/say',
    { summary: 'Speak on a call', guests: guestsMayCall },
    { text },
    async ({ service, params }, { text: words }) => {
      // Blanks around the words are cut off before they are spoken. `text` is renamed to `words`,
      // because the field reader has that name here.
      await service.calls.require(params['id']!).say(words.trim());
      return {};
    },
  ),

  jsonRoute(
    'POST /calls/{id}/takeover',
    { summary: 'Take a call over from the agent, or hand it back', guests: guestsMayCall },
    { enabled: flag },
    ({ service, params }, { enabled }) => {
      // One route serves both directions: true takes the call from the agent, false hands it back.
      service.calls.require(params['id']!).takeOver(enabled);
      return {};
    },
  ),

  route('POST /calls/{id}/hangup', { summary: 'End a call', guests: guestsMayCall }, ({ service, params }) => {
    // Unlike speaking and taking over, this passes the id straight on, without fetching the call
    // first.
    service.calls.hangUp(params['id']!);
    return {};
  }),
];
