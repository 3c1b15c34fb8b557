/*
 * Lists, installs and chooses the engines that translate, and looks after the language packs of
 * Argos. The two routes for packs share one body: a page asks what is there, then sends the same
 * languages to have them added.
 */
import type { LanguagePairs } from '../dubbing.ts';
import type { EngineSelectionResult, TranslationEngineList } from '../engines.ts';
import { soundList, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

/** Without a source it is the language of the dub. */
const languages = {
  source_lang: optional(text),
  target_langs: /* @__PURE__ */ soundList(text),
  job_id: optional(text),
};

export const list = route('GET /engines/translation', {
  summary: 'The engines that translate',
  guests: true,
  gives: gives<TranslationEngineList>(),
});

export const packs = route('POST /engines/translation/argos/packs/status', {
  summary: 'Which languages the translator has for a dub',
  guests: true,
  json: languages,
  gives: gives<LanguagePairs>(),
});

/**
 * Isn't marked for guests, while the question about the packs is: a guest can see what is there
 * but not add to it.
 */
export const installPacks = route('POST /engines/translation/argos/packs/install', {
  summary: 'Add languages to the translator',
  json: languages,
  gives: gives<object>(),
});

/**
 * The pack route has one part more in its path, so "argos/packs/install" can't be taken for an
 * engine's id here.
 */
export const install = route('POST /engines/translation/{id}/install', {
  summary: 'Install an engine that translates',
  gives: gives<object>(),
});

export const select = route('POST /engines/translation/select', {
  summary: 'Choose the engine that translates',
  json: { engine_id: text },
  gives: gives<EngineSelectionResult>(),
});
