/*
 * Shows and changes how many takes the history keeps. A new cap takes effect at once: it is saved,
 * the surplus takes are removed, and the reply describes the cap anew.
 */
import { HIGHEST_HISTORY_CAP, type HistoryCap } from '#shared/wire/history-cap.ts';
import * as routes from '#shared/wire/routes/history-cap.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';
import { historyCap, USUAL_HISTORY_CAP } from '../../state/history-cap.ts';
import { say } from '../../texts.ts';

const describeHistory = ({ preferences }: Service): HistoryCap => ({
  cap: historyCap(preferences),
  default: USUAL_HISTORY_CAP,
});

export const privacySettings = serve(routes, {
  read: ({ service }) => describeHistory(service),

  change: async ({ service }, { cap }) => {
    // Both ends are allowed, so 0 is a valid cap.
    if (cap < 0 || cap > HIGHEST_HISTORY_CAP)
      throw new Refusal(422, say('Between 0 and {{most}} takes can be kept', { most: HIGHEST_HISTORY_CAP }));
    await service.preferences.change({ history_cap: cap });
    // Comes after saving, so that the surplus is counted by the new cap. Listeners are told only
    // if at least one take went.
    if ((await service.takes.removeSurplus()) > 0) service.announce('generation_history');
    return describeHistory(service);
  },
});
