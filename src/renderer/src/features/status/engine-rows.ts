/*
 * Turns the readings about engines, models and running work into one status row per family,
 * without fetching or storing anything. Speech, recognition and the language model share one
 * description, while translation, dictation and diarisation each have their own, as their readings
 * differ in form. Each description works out an engine, looks for its model among the loaded ones,
 * and then goes through a chain of checks in which the first match decides the state. The order of
 * those checks therefore matters as much as the checks themselves.
 */
import { SORTFORMER } from '#shared/utils/models-and-engines.ts';
import type { AppActivityKind } from '#page/lib/backend/activities.ts';
import type { DictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { engineFamilyState, type EngineList } from '#page/lib/engines/engines.ts';
import { translationEngineReady } from '#page/lib/engines/translation-engines.ts';
import { modelMissing } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import type { DiarisationStatus, EngineBackend, TranslationEngineList } from '#shared/wire/engines.ts';
import type { LoadedModel, ModelCatalogue, ModelFamily, ModelStatus } from '#shared/wire/models.ts';
import type { EngineState, EngineStatusRow } from './engine-state.ts';
import { hasModelFailed, MODEL_STATUS_ENGINE, type Reading } from './runtime-health.ts';

export interface EngineReadings {
  engines: Reading<EngineList>;
  model: Reading<ModelStatus>;
  translation: Reading<TranslationEngineList>;
  dictation: Reading<DictationSelection>;
  diarisation: Reading<DiarisationStatus>;
  catalogue: Reading<ModelCatalogue>;
  /**
   * Models now in memory. A match here is what separates ready from idle in most rows, and it also
   * supplies the device shown.
   */
  loaded: readonly LoadedModel[];
  /** How many pieces of work run in this window, by their kind. */
  activities: Readonly<Record<AppActivityKind, number>>;
  /** What the backend's own batch work is at. */
  batchStages: ReadonlySet<string>;
}

/** What stands for a model that isn't known. */
interface Fallbacks {
  loading: string;
  inactive: string;
}

/**
 * Family and icon are added in one place, at the end of `describeEngineRows`.
 */
type Facts = Omit<EngineStatusRow, 'family' | 'Icon'>;
type SelectedFamily = 'tts' | 'asr' | 'llm';

/** The ids under which a model for recordings can be held. */
const RESIDENT_ASR: ReadonlySet<string> = new Set(['asr', 'capture-asr', 'transcription-asr']);

/** One row for each family, always in this order. */
export function describeEngineRows(readings: EngineReadings, texts: Fallbacks): EngineStatusRow[] {
  // The order of these pairs is the order of the rows on screen.
  const rows: readonly [ModelFamily, Facts][] = [
    ['tts', describeSelected('tts', readings, texts)],
    ['asr', describeSelected('asr', readings, texts)],
    ['llm', describeSelected('llm', readings, texts)],
    ['translation', describeTranslation(readings, texts)],
    ['dictation', describeDictation(readings, texts)],
    ['diarisation', describeDiarisation(readings, texts)],
  ];
  return rows.map(([family, facts]) => ({ family, Icon: familyIcons[family], ...facts }));
}

function describeSelected(family: SelectedFamily, readings: EngineReadings, texts: Fallbacks): Facts {
  const { engines, model, loaded, catalogue } = readings;
  // Both defaults matter before the first answer: the family may be missing, and the search for an
  // engine below needs a list.
  const { active, active_model: activeModel, backends = [] } = engineFamilyState(engines.data, family) ?? {};
  const engine = backends.find(({ id }) => id === active);
  // The model's status speaks of a single speech engine. For other engines and families it must be
  // ignored, or its error or loading would show up on a row that it has nothing to do with.
  const modelTells = family === 'tts' && engine?.id === MODEL_STATUS_ENGINE;
  // A repeated read with data in hand doesn't count as waiting, so the row keeps its state during
  // a refresh.
  const waiting = engines.isLoading && !engines.data;
  // A recogniser that works with models names the one that it has.
  const lacksModel = activeModel ? modelMissing(catalogue.data, activeModel) : Boolean(engine?.curated_models?.length);

  // The id "tts" alone proves nothing unless the engine is the one that the model's status speaks
  // of; otherwise the entry must be flagged as active. For recognition the checkpoint has to match
  // too, since a model held for another purpose may sit under one of these ids.
  const resident = loaded.find(({ id, checkpoint, is_active_engine: isActive }) => {
    if (family === 'tts') return (id === 'tts' && modelTells) || isActive === true;
    return family === 'llm' ? id === 'llm' : RESIDENT_ASR.has(id) && checkpoint === activeModel;
  });
  const evidence = engine?.execution_evidence;

  // Waiting comes first, because a missing engine would otherwise read as unavailable. Work
  // outranks a failed model and a resident one, but a model still loading outranks work: a
  // synthesis started during the load shows loading, then working. Failure is looked at after
  // loading.
  const state = (): EngineState => {
    if (waiting) return 'engineRuntime.loading';
    if (!engine?.available || lacksModel) return 'modelSettings.unavailable';
    if (family === 'llm' && engine.id === 'off') return 'engineSidebar.inactive';
    const loads = modelTells && model.data?.status === 'loading';
    if (isWorking(family, readings)) return loads ? 'engineRuntime.loading' : 'engineRuntime.working';
    if (loads || (modelTells && model.isLoading)) return 'engineRuntime.loading';
    if (modelTells && hasModelFailed(model)) return 'modelSettings.unavailable';
    return resident ? 'engineRuntime.ready' : 'engineRuntime.idle';
  };
  // The detail uses `||`, so an empty model name falls through to the engine's name. The device of
  // the loaded model comes before the one in the engine's evidence, and an error from the model
  // before the engine's own reasons.
  return {
    detail: activeModel || engine?.display_name || (waiting ? texts.loading : texts.inactive),
    model: catalogue.data?.models.find(({ repo_id }) => repo_id === activeModel)?.label,
    title: engine?.display_name,
    runtime: resident?.device ?? evidence?.actual_execution_device,
    problem: (modelTells && model.data?.error) || problemOf(engine),
    state: state(),
  };
}

/** The hint of an engine that works praises it; only otherwise does it say what is wrong. */
const problemOf = ({ available, routing_reason: routing, reason, hint }: Partial<EngineBackend> = {}) =>
  routing || reason || (!available && hint) || undefined;

/**
 * The language model has no activity of its own here, so its row never says working. Counts cover
 * this window and stages cover the backend's batch work; either is enough.
 */
function isWorking(family: SelectedFamily, { activities, batchStages }: EngineReadings): boolean {
  if (family === 'tts') return activities.synthesis > 0 || activities.longform > 0 || batchStages.has('generate');
  if (family !== 'asr') return false;
  return activities.transcription > 0 || activities.conversion > 0 || batchStages.has('transcribe');
}

function describeTranslation(
  { translation, loaded, activities, batchStages }: EngineReadings,
  texts: Fallbacks,
): Facts {
  const { data, isError } = translation;
  const engine = data?.engines.find(({ id }) => id === data.active);
  const ready = engine !== undefined && translationEngineReady(engine);
  // Translation models are held under an id that includes the engine's, so one left over from
  // another engine doesn't make this row ready.
  const resident = engine && loaded.find(({ id }) => id === `translation:${engine.id}`);
  const state = (): EngineState => {
    // An error decides even if older data is still there. An engine that isn't ready, or none
    // chosen, reads as inactive and not as a fault; the reason goes into `problem`.
    if (isError) return 'modelSettings.unavailable';
    if (!data) return 'engineRuntime.loading';
    if (!ready) return 'engineSidebar.inactive';
    if (activities.translation > 0 || batchStages.has('translate')) return 'engineRuntime.working';
    return resident ? 'engineRuntime.ready' : 'engineRuntime.idle';
  };
  return {
    detail: engine?.display_name ?? fallbackOf(translation, texts),
    title: engine?.display_name,
    problem: ready ? undefined : engine?.availability_reason || undefined,
    runtime: resident?.device,
    state: state(),
  };
}

function describeDictation({ dictation, loaded, activities }: EngineReadings, texts: Fallbacks): Facts {
  const { data, isError } = dictation;
  // This id also counts for the recognition row, so one loaded model can make both rows ready if
  // its checkpoint fits both.
  const resident = loaded.find(({ id, checkpoint }) => id === 'capture-asr' && checkpoint === data?.model_id);
  const state = (): EngineState => {
    if (isError) return 'modelSettings.unavailable';
    if (!data) return 'engineRuntime.loading';
    // All three must hold: switched on, available and with its model installed. Otherwise
    // dictation is inactive, even while an activity is counted.
    if (!data.enabled || !data.available || !data.model?.installed) return 'engineSidebar.inactive';
    if (activities.dictation > 0) return 'engineRuntime.working';
    return resident ? 'engineRuntime.ready' : 'engineRuntime.idle';
  };
  // Title and detail are the same label, which makes the unfolded details skip the engine's line.
  return {
    detail: data?.model?.label ?? fallbackOf(dictation, texts),
    title: data?.model?.label,
    runtime: resident?.device,
    state: state(),
  };
}

function describeDiarisation({ diarisation, catalogue, loaded }: EngineReadings, texts: Fallbacks): Facts {
  const { data, isError } = diarisation;
  const resident = loaded.find(({ id }) => id === 'diarization');
  // Accepts both spellings of the role in any case, "diarization" as well as "Diarisation", and
  // installed models alone.
  const known = catalogue.data?.models.find(({ role, installed }) => installed && /^diari[sz]ation$/i.test(role));
  const state = (): EngineState => {
    if (isError) return 'modelSettings.unavailable';
    if (!data) return 'engineRuntime.loading';
    if (data.busy) return 'engineRuntime.working';
    // What the backend says outright wins, even when it is false; the list of loaded models is
    // asked when it says nothing. The next line treats `installed` against the catalogue in the
    // same way.
    if (data.loaded ?? resident) return 'engineRuntime.ready';
    if (data.installed ?? known) return 'engineRuntime.idle';
    // Until the catalogue has come, a model not found there may still be installed, so the row
    // waits instead of calling it unavailable.
    if (catalogue.isLoading) return 'engineRuntime.loading';
    return data.active ? 'modelSettings.unavailable' : 'engineSidebar.inactive';
  };
  return {
    detail: data?.model || data?.label || resident?.checkpoint || known?.label || fallbackOf(catalogue, texts),
    title: data?.label ?? known?.label,
    problem: data?.reason || undefined,
    runtime: data?.active === SORTFORMER ? undefined : resident?.device,
    state: state(),
  };
}

/**
 * Loading means no data and no error yet. A failed read gets the inactive text, so the row doesn't
 * seem to load for ever.
 */
const fallbackOf = ({ data, isError }: Reading<unknown>, texts: Fallbacks) =>
  data === undefined && !isError ? texts.loading : texts.inactive;
