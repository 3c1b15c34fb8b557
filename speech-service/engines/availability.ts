import { licenseReason, needsConfigReason, notInstalledReason } from '#shared/utils/engine-reasons.ts';
import {
  ISOLATED_WHISPER_ENGINE,
  OUTSIDE_ASR_ENGINE,
  POCKETSPHINX_ENGINE,
  WHISPER_ENGINE,
} from '#shared/utils/models-and-engines.ts';
import type { EngineBackend, EngineFamilies } from '#shared/wire/engines.ts';
import { findModel, type Model, MODELS } from '../models/catalogue.ts';
import { findListenerFiles } from '../models/model-files.ts';
import type { Weights } from '../native/program.ts';
import type { Service } from '../service.ts';
import { say, sayIn } from '../texts.ts';
import { type Engine, ENGINES, findSpeaker } from './catalogue.ts';
import { type Recogniser, RECOGNISERS } from './recognisers.ts';

const PLACE = 'Settings → Models';
export const WHISPER_ENGINES: readonly string[] = [WHISPER_ENGINE, ISOLATED_WHISPER_ENGINE];

const termsAccepted = ({ preferences }: Service, { id, terms }: Engine) =>
  !terms || preferences.choices.engine_terms?.includes(id) === true;

/** Why an engine cannot speak yet, if it can't. */
export function whyNot(service: Service, engine: Engine): string | undefined {
  const weights = findSpeaker(service.shelf, engine);
  return (
    engine.never ??
    (termsAccepted(service, engine) ? undefined : licenseReason(PLACE)) ??
    (weights && service.engines.whyNot(weights)?.text)
  );
}

/** Whether any engine can give a recording another voice, also beside the one in use. */
export const canConvert = (service: Service): boolean =>
  ENGINES.some(
    (engine) =>
      engine.supports_voice_conversion &&
      whyNot(service, engine) === undefined &&
      (service.conditions.routing?.status ?? engine.routing_status) !== 'unavailable',
  );

function describeSpeaker(service: Service, engine: Engine): EngineBackend {
  const { model: _, never, terms: needed, ...facts } = sayIn(engine, 'display_name', 'hint');
  // Nobody is asked to agree to what then does nothing.
  const terms = never ? undefined : needed;
  const reason = whyNot(service, engine);
  const { routing } = service.conditions;
  return {
    ...facts,
    available: reason === undefined,
    reason,
    license_required: terms,
    license_accepted: terms && termsAccepted(service, engine),
    effective_device: never ? undefined : 'cpu',
    output_sample_rate: 24_000,
    output_channels: 1,
    routing_status: routing?.status ?? engine.routing_status,
    routing_reason: routing ? routing.reason : engine.routing_reason,
  };
}

/** Why a recogniser has nothing to do its work with. */
export const lacksModel = (service: Service, id: string): string | undefined =>
  WHISPER_ENGINES.includes(id) && !MODELS.some((model) => findListenerFiles(service.shelf, model))
    ? say('No model that recognises speech is downloaded yet.')
    : undefined;

export function whyNotListening(service: Service, { id, reason }: Recogniser): string | undefined {
  const { transcriptionServer, engines, systemListener } = service;
  if (id === OUTSIDE_ASR_ENGINE) return transcriptionServer.configured ? undefined : needsConfigReason(PLACE);
  if (id === POCKETSPHINX_ENGINE && !systemListener()) return notInstalledReason(PLACE);
  if (reason || !WHISPER_ENGINES.includes(id)) return reason;
  const there = MODELS.flatMap((model) => findListenerFiles(service.shelf, model) ?? []);
  const faults = there.map((weights) => engines.whyNot(weights)?.text);
  return faults.every(Boolean) ? faults[0] : undefined;
}

/** Who writes down what is said: a server, or what runs here, if anything does. */
export interface Listening {
  engine: string;
  /** Its model, by the name for people and by that in the hub. */
  label?: string;
  model?: string;
  weights?: Weights;
  /** It understands English alone, and gives only a draft of it. */
  rough?: boolean;
  /** The model that would do it if its files weren't damaged, by the name for people. */
  damaged?: string | undefined;
}

/** Who writes down recordings. `language` is that of the recording, by its code, where it is known. */
export function listening(service: Service, language?: string): Listening {
  const { asr_engine: engine } = service.preferences.choices;
  if (engine === OUTSIDE_ASR_ENGINE) return { engine, label: say('Transcription server') };
  return listeningHere(service, language);
}

/** The same, but never a server. */
export function listeningHere(service: Service, language?: string): Listening {
  const { asr_engine, asr_model } = service.preferences.choices;
  const engine = asr_engine && asr_engine !== OUTSIDE_ASR_ENGINE ? asr_engine : WHISPER_ENGINE;
  const system = listenWithSystem(service, language);
  if (engine === POCKETSPHINX_ENGINE && system) return system;
  const chosen = asr_model ? findModel(asr_model) : undefined;
  // Until the chosen one is there, another does its work.
  return firstOf(service, [chosen, ...MODELS], () => system ?? { engine }, language);
}

const dictationModel = ({ preferences }: Service) =>
  MODELS.find(
    ({ dictation_id }) => dictation_id !== undefined && dictation_id === preferences.choices.dictation?.model_id,
  );

/** Who writes down what is dictated: the model chosen for that, or until it is there the one for recordings. */
export function dictating(service: Service): Listening {
  return firstOf(service, [dictationModel(service)], () => listening(service));
}

/** The first that can be used, or what there is `otherwise`: a model whose files are damaged leaves its work to the next. */
function firstOf(
  { shelf, preferences, engines }: Service,
  models: readonly (Model | undefined)[],
  otherwise: () => Listening,
  language?: string,
): Listening {
  let damaged: string | undefined;
  for (const model of models) {
    const weights = model && findListenerFiles(shelf, model);
    if (!weights || (language && model.languages?.includes(language) === false)) continue;
    const hindrance = engines.whyNot(weights);
    if (hindrance?.kind === 'damaged') damaged ??= model.label;
    if (hindrance) continue;
    const { asr_engine } = preferences.choices;
    const engine = asr_engine && WHISPER_ENGINES.includes(asr_engine) ? asr_engine : WHISPER_ENGINE;
    return { engine, label: model.label, model: model.repo_id, weights, damaged };
  }
  const other = otherwise();
  return { ...other, damaged: damaged ?? other.damaged };
}

function listenWithSystem({ systemListener }: Service, language = 'en'): Listening | undefined {
  const weights = systemListener();
  const rough = weights?.engine === 'pocketsphinx';
  if (!weights || (rough && language !== 'en')) return undefined;
  const label = 'PocketSphinx';
  return { engine: POCKETSPHINX_ENGINE, label, model: label, weights, rough };
}

function describeRecogniser(service: Service, recogniser: Recogniser): EngineBackend {
  const reason = whyNotListening(service, recogniser);
  const outside = recogniser.id === OUTSIDE_ASR_ENGINE;
  return {
    ...sayIn(recogniser, 'display_name', 'hint', 'install_hint'),
    available: reason === undefined,
    reason,
    effective_device: outside || reason ? undefined : 'cpu',
    routing_status: outside ? 'unknown' : 'cpu',
  };
}

export function describeEngines(service: Service): EngineFamilies {
  const { activeEngine, languageModels } = service;
  const { engine, model } = listening(service);
  const provider = languageModels.describe().providers.find(({ id }) => id === languageModels.active?.id);
  return {
    tts: {
      active: activeEngine.id,
      active_model: activeEngine.model,
      backends: ENGINES.map((one) => describeSpeaker(service, one)),
    },
    asr: {
      active: engine,
      active_model: engine === OUTSIDE_ASR_ENGINE ? service.transcriptionServer.describe().model : model,
      backends: RECOGNISERS.map((one) => describeRecogniser(service, one)),
    },
    llm: {
      active: provider ? 'openai-compat' : 'off',
      active_model: provider?.model ?? null,
      backends: [
        {
          id: 'openai-compat',
          display_name: provider?.display_name ?? say('Language model'),
          available: languageModels.ready,
        },
        { id: 'off', display_name: say('Off'), available: true },
      ],
    },
  };
}
