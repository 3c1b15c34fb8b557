/*
 * Shows and changes how pauses in speech are filled, unless the environment has settled it.
 */
import * as routes from '#shared/wire/routes/pause-fill.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import { pauseFillOf } from '../../studio/pause-fill.ts';
import { say } from '../../texts.ts';

export const speechOutputSettings = serve(routes, {
  read: ({ service }) => pauseFillOf(service),

  change: async ({ service }, { mode }) => {
    // Checked before saving, so a pinned setting is refused and no choice is kept.
    if (pauseFillOf(service).env_pinned) throw new Refusal(409, say('The environment of the backend sets this'));
    await service.preferences.change({ pause_fill: mode });
    return pauseFillOf(service);
  },
});
