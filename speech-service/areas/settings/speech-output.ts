/*
 * Reads and changes what pauses are filled with; both routes answer from pauseFillOf, so a change
 * is answered with the state after it was stored.
 */
import { PAUSE_FILLS } from '#shared/wire/pause-fill.ts';
import { oneOf } from '../../http/fields.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { Refusal } from '../../refusal.ts';
import { pauseFillOf } from '../../studio/pause-fill.ts';

export const speechOutputSettings = [
  route('GET /api/settings/pause-fill', 'What pauses are filled with', ({ service }) => pauseFillOf(service)),
  jsonRoute(
    'PUT /api/settings/pause-fill',
    'Choose what pauses are filled with',
    { mode: oneOf(...PAUSE_FILLS) },
    async ({ service }, { mode }) => {
      // Comes before the write: a pinned mode ends in 409 and the preferences stay untouched.
      if (pauseFillOf(service).env_pinned) throw new Refusal(409, 'The environment of the backend sets this');
      await service.preferences.change({ pause_fill: mode });
      return pauseFillOf(service);
    },
  ),
];
