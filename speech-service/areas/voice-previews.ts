/*
 * Tells how many voice previews there are, and makes or drops them; the routes answer with the
 * state after their work.
 */
import { flag } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { describePreviews, dropPreviews, preparePreviews } from '../speech/previews.ts';

export const voicePreviews = [
  route('GET /archetypes/previews/status', 'How many voices have a preview made in advance', ({ service }) =>
    describePreviews(service),
  ),
  route('POST /archetypes/previews/check', 'Make the previews that are missing', async ({ service, signal }) => {
    // With previews switched off this makes nothing and only answers with the state.
    if (service.preferences.choices.voice_previews?.enabled) await preparePreviews(service, signal);
    return describePreviews(service);
  }),
  jsonRoute(
    'PUT /archetypes/previews',
    'Keep previews, or do without',
    { enabled: flag },
    async (call, { enabled }) => {
      // Awaited, so that the answer describes what is there afterwards.
      await (enabled ? preparePreviews(call.service, call.signal) : dropPreviews(call.service));
      return describePreviews(call.service);
    },
  ),
];
