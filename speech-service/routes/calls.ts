/*
 * Places phone calls, shows their records and events, and steers a call that is under way. The
 * shared state sits in service.calls: say and takeOver reach the call through require, while
 * reading, following and hanging up pass the id on directly.
 */
import * as routes from '#shared/wire/routes/calls.ts';
import { changeCallSettings, callSettings } from '../calls/call-settings.ts';
import { placeCall } from '../calls/place-call.ts';
import { reviewReadiness } from '../calls/readiness.ts';
import { followEvents } from '../http/reply.ts';
import { serve } from '../http/serve.ts';

const USUAL_LIMIT = 50;

export const calls = serve(routes, {
  place: async ({ service, signal }, order) => {
    const call = await placeCall(service, order, signal);
    // Whoever knows of it finds it again, whatever happens next.
    await service.calls.records.written();
    return { call };
  },

  // With || a limit of 0 counts as not given and yields the usual 50, too.
  list: ({ service, query }) => ({ calls: service.calls.list.slice(0, query.limit || USUAL_LIMIT) }),

  settings: ({ service }) => callSettings(service),

  changeSettings: ({ service }, changes) => changeCallSettings(service, changes),

  readiness: ({ service }) => reviewReadiness(service),

  read: ({ service, params }) => service.calls.record(params.id),

  follow: ({ service, params }) => followEvents(service.calls.events(params.id)),

  say: async ({ service, params }, { text }) => {
    // The answer waits until say has settled, so a failure there reaches whoever asked.
    await service.calls.require(params.id).say(text.trim());
    return {};
  },

  takeOver: ({ service, params }, { enabled }) => {
    service.calls.require(params.id).takeOver(enabled);
    return {};
  },

  hangUp: ({ service, params }) => {
    service.calls.hangUp(params.id);
    return {};
  },
});
