/*
 * Shows and changes what is done to dictated text. The settings live in two places: whether
 * refinement runs at all is a skill of the language models, and how words are treated is kept in
 * the preferences. Both routes answer through describe, which joins the two with the readiness of
 * the language model and the last outcome.
 */
import type { Refinement } from '#shared/wire/dictation.ts';
import { flag, optional } from '../../http/fields.ts';
import { jsonRoute, route } from '../../http/route.ts';
import type { Service } from '../../service.ts';
import { wordChoices } from '../../studio/refine-words.ts';

const PATH = '/api/settings/dictation-refinement';
const SKILL = 'dictation_refinement';

const describe = (service: Service): Refinement => ({
  auto: service.languageModels.skills().skills.some(({ id, enabled }) => id === SKILL && enabled),
  ...wordChoices(service),
  llm_ready: service.languageModels.ready,
  last_refine_status: service.lastRefinement,
});

export const dictationSettings = [
  route(`GET ${PATH}`, 'What is done to dictated text', ({ service }) => describe(service)),
  jsonRoute(
    `PUT ${PATH}`,
    'Change what is done to dictated text',
    {
      auto: optional(flag),
      smart_cleanup: optional(flag),
      self_correction: optional(flag),
      preserve_technical: optional(flag),
      spoken_punctuation: optional(flag),
    },
    async ({ service }, { auto, ...changed }) => {
      // Left alone when auto is missing, so changing a word choice does not touch the skill.
      if (auto !== undefined) await service.languageModels.changeSkill(SKILL, { enabled: auto });
      // A flag that was not sent may be present as undefined, and spreading that would wipe the
      // stored one. With only smart_cleanup sent as false, given holds just that false.
      const given = Object.fromEntries(Object.entries(changed).filter(([, value]) => value !== undefined));
      // The change is worked out from the choices current at that moment, and keeps the flags that
      // were not sent.
      await service.preferences.change(({ dictated_words }) => ({ dictated_words: { ...dictated_words, ...given } }));
      return describe(service);
    },
  ),
];
