/*
 * Shows and changes how dictated text is refined. The switch for it lives with the skills of the
 * language models and the rest in the preferences, so a change may write to both before the whole
 * is described anew.
 */
import type { Refinement } from '#shared/wire/dictation.ts';
import * as routes from '#shared/wire/routes/refinement.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { serve } from '../../http/serve.ts';
import type { Service } from '../../service.ts';
import { wordChoices } from '../../studio/refine-words.ts';

const SKILL = 'dictation_refinement';

const describe = (service: Service): Refinement => ({
  auto: service.languageModels.skills().skills.some(({ id, enabled }) => id === SKILL && enabled),
  ...wordChoices(service),
  llm_ready: service.languageModels.ready,
  last_refine_status: service.lastRefinement,
});

export const dictationSettings = serve(routes, {
  read: ({ service }) => describe(service),

  change: async ({ service }, { auto, ...changed }) => {
    // Compared with undefined, because false is a real choice: it switches the skill off.
    if (auto !== undefined) await service.languageModels.changeSkill(SKILL, { enabled: auto });
    const given = withoutGaps(changed);
    // Laid over the kept choices, so a key that isn't given stays as it was.
    await service.preferences.change(({ dictated_words }) => ({ dictated_words: { ...dictated_words, ...given } }));
    return describe(service);
  },
});
