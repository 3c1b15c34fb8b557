/*
 * Switches the engine for speech, recognition or the language model. For the first two, the checks
 * run before anything is saved, so a refusal leaves the old choice in force; the language model is
 * switched on first and checked afterwards. Changes to speech and recognition also announce a new
 * model status once the preference is stored.
 */
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { EngineSelectionResult } from '#shared/wire/engines.ts';
import { findModel, LISTENER } from '../models/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say, sayPhrase } from '../texts.ts';
import { lacksModel, whyNot, whyNotListening, WHISPER_ENGINES } from './availability.ts';
import { requireEngine, runningEngine } from './catalogue.ts';
import { RECOGNISERS } from './recognisers.ts';
import { notDownloaded } from './voice-model.ts';

/** The answer names the engine now in use, and where it runs. */
export async function selectEngine(
  service: Service,
  {
    family,
    backend_id,
    model_id,
  }: { family: 'tts' | 'asr' | 'llm'; backend_id: string; model_id?: string | undefined },
): Promise<EngineSelectionResult> {
  if (family === 'tts') return await selectSpeaker(service, backend_id, model_id);
  if (family === 'asr') return await selectRecogniser(service, backend_id, model_id);
  const on = backend_id !== 'off';
  if (on && backend_id !== 'openai-compat')
    throw new Refusal(404, say('There is no engine “{{id}}”', { id: backend_id }));
  await service.languageModels.switch(on);
  // Readiness is read only after switching on, so a refusal has to undo that, and leaves the
  // language model off even if it was on before.
  if (on && !service.languageModels.ready) {
    await service.languageModels.switch(false);
    throw new Refusal(409, say('Connect a provider first'));
  }
  return { active: backend_id };
}

async function selectSpeaker(service: Service, id: string, model: string | undefined): Promise<EngineSelectionResult> {
  const engine = requireEngine(id);
  const reason = whyNot(service, engine);
  if (reason) throw new Refusal(409, sayPhrase(reason));
  // `whyNot` finds no fault when the files are simply absent, so that case is caught here: the
  // built-in voice would run instead of the one asked for. The built-in voice itself passes even
  // without files, as it has nothing to fall back to.
  if (runningEngine(service.shelf, id) !== engine) throw notDownloaded(engine.model);
  if (model && model !== engine.model)
    throw new Refusal(422, say('This engine does not speak with “{{model}}”', { model }));
  const spoken = findModel(engine.model ?? '');
  // These are the terms of the model; those of the engine were already checked by `whyNot`.
  if (spoken) service.terms.require(spoken);
  await service.preferences.change({ tts_engine: id });
  service.loaded = false;
  service.announce('model_status');
  const { status, reason: cause } = service.conditions.routing ?? {
    status: engine.routing_status,
    reason: engine.routing_reason,
  };
  return { active: id, routing_status: status, routing_reason: cause };
}

async function selectRecogniser(
  service: Service,
  id: string,
  model: string | undefined,
): Promise<EngineSelectionResult> {
  const engine = RECOGNISERS.find((one) => one.id === id);
  if (!engine) throw new Refusal(404, say('There is no engine “{{id}}”', { id }));
  const reason = whyNotListening(service, engine);
  if (reason) throw new Refusal(409, sayPhrase(reason));
  const repoId = engine.curated_models?.find(({ key }) => key === model)?.repo_id ?? model;
  const wanted = repoId ? findModel(repoId) : undefined;
  // Only the Whisper engines take a model, and it must be one for recordings, not dictation. An
  // undefined `supported` counts as supported.
  if (
    repoId &&
    !(WHISPER_ENGINES.includes(id) && wanted?.role === 'asr' && !wanted.dictation_id && wanted.supported !== false)
  )
    throw new Refusal(422, say('This engine does not work with “{{model}}”', { model: model ?? repoId }));
  // Asks whether any recognition model is there, not the wanted one, which may still be missing:
  // another then does its work. `whyNotListening` stays silent when none is downloaded.
  const lack = lacksModel(service, id);
  if (lack) throw notDownloaded((wanted ?? LISTENER).repo_id, lack);
  if (wanted) service.terms.require(wanted);
  await service.preferences.change({ asr_engine: id, ...(wanted && { asr_model: wanted.repo_id }) });
  service.announce('model_status');
  return { active: id, routing_status: id === OUTSIDE_ASR_ENGINE ? 'unknown' : 'cpu' };
}
