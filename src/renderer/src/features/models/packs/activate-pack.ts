/*
 * Puts the models of a pack to work, one for each family. readChoices notes what is active in each
 * family as a text; a caller can take that note early and pass it to activatePack, which reads it
 * again and leaves alone the families whose text now differs. SELECT then leads each remaining
 * model to its family's own way of choosing.
 */
import { queryClient } from '#page/lib/api/query-client.ts';
import { changeDictation, dictationPrefsQuery } from '#page/lib/dictation/dictation-selection.ts';
import { engineFamilyState, fetchEngines } from '#page/lib/engines/engines.ts';
import { selectEngine } from '#page/lib/engines/select-engine.ts';
import { fetchTranslationEngines, selectTranslationEngine } from '#page/lib/engines/translation-engines.ts';
import { modelsForEngine } from '#page/lib/models/catalogue.ts';
import { packModelFamily } from '#page/lib/models/packs.ts';
import type { CatalogueModel, ModelFamily } from '#shared/wire/models.ts';
import { linkedModels, modelChoice, type EngineFamily } from '../engines/model-choice.ts';

/**
 * Stays with the active engine if that can use the model, and otherwise takes the first that can.
 * When none can, it ends without an error, so activatePack gives no reason for it.
 */
async function selectForFamily(family: EngineFamily, model: CatalogueModel) {
  const state = engineFamilyState(await fetchEngines(), family);
  const able = state?.backends.filter(
    (engine) => engine.available && engine.routing_status !== 'unavailable' && linkedModels(engine, [model]).length > 0,
  );
  const engine = able?.find(({ id }) => id === state?.active) ?? able?.[0];
  if (!engine) return;
  // Without a choice from modelChoice the engine is selected with no model id, and the repo_id
  // serves to tell whether the model is already active.
  const { id, keys } = modelChoice(family, engine, model) ?? { id: undefined, keys: [model.repo_id] };
  // Chosen once more, it would have to be loaded anew.
  if (engine.id === state?.active && keys.includes(state.active_model ?? '')) return;
  await selectEngine(family, engine.id, id);
}

async function selectTranslator(model: CatalogueModel) {
  const { active, engines } = await fetchTranslationEngines();
  const engine = engines.find(({ id }) => modelsForEngine(id, [model]).length > 0);
  // Only the engine is chosen here; which model it uses isn't passed on.
  if (engine && engine.id !== active) await selectTranslationEngine(engine.id);
}

const SELECT: Partial<Record<ModelFamily, (model: CatalogueModel) => Promise<unknown>>> = {
  tts: (model) => selectForFamily('tts', model),
  asr: (model) => selectForFamily('asr', model),
  translation: selectTranslator,
  // A model without a dictation_id changes nothing. With one, dictation is also switched on.
  dictation: async ({ dictation_id }) => dictation_id && changeDictation({ model_id: dictation_id, enabled: true }),
};

/** What does the work of each family, as a text to compare. */
export type Choices = Partial<Record<ModelFamily, string>>;

export async function readChoices(): Promise<Choices> {
  // What can't be read counts as unchanged.
  const known = <Answer>(answer: Promise<Answer>) => answer.catch(() => undefined);
  // The staleTime of 0 makes fetchQuery ask again, since a cached answer could hide a change made
  // in between.
  const [engines, translators, dictation] = await Promise.all([
    known(fetchEngines()),
    known(fetchTranslationEngines()),
    known(queryClient.fetchQuery({ ...dictationPrefsQuery, staleTime: 0 })),
  ]);
  const engineOf = (family: EngineFamily) => {
    const state = engineFamilyState(engines, family);
    // The model is part of the text, so another model on the same engine counts as a change:
    // ["a","m1"] differs from ["a","m2"].
    return JSON.stringify([state?.active, state?.active_model]);
  };
  return {
    tts: engineOf('tts'),
    asr: engineOf('asr'),
    translation: JSON.stringify(translators?.active),
    dictation: JSON.stringify([dictation?.enabled, dictation?.model_id]),
  };
}

/**
 * Has the installed models of a pack do their families' work, but where something else was chosen since `before`.
 * Gives the reasons of those that can't.
 */
export async function activatePack(models: readonly CatalogueModel[], before?: Choices): Promise<unknown[]> {
  // Without `before` nothing is read, both sides of the comparison below are undefined, and every
  // installed model is free.
  const now = before && (await readChoices());
  const free = models.filter(
    (model) => model.installed && before?.[packModelFamily(model)] === now?.[packModelFamily(model)],
  );
  // A pack names the better one of a family last.
  const chosen = new Map(free.map((model) => [packModelFamily(model), model]));
  // The map holds one model per family: from tts A, tts B and asr C, only B and C are selected.
  // They run side by side, and one that fails doesn't stop the others.
  const selections = await Promise.allSettled([...chosen].map(async ([family, model]) => SELECT[family]?.(model)));
  return selections.flatMap((one) => (one.status === 'rejected' ? [one.reason as unknown] : []));
}
