import { FIRST_ENGINE, GGUF_ENGINE, MLX_ENGINE } from '#shared/utils/models-and-engines.ts';
import { findModel, type Sound } from '../models/catalogue.ts';
import { readAbout } from '../models/shelf.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Engine } from './catalogue.ts';
import { requireParcel } from './packages.ts';
import { chooseQuant } from './quants.ts';

/** These can speak with a model from a folder of the user's. */
export const LOCAL_MODEL_ENGINES: readonly string[] = [FIRST_ENGINE, MLX_ENGINE];

/** The model that an engine speaks with. */
export function modelOf(service: Service, engine: Engine): string {
  if (engine.id === GGUF_ENGINE) {
    const { inUse, selected } = chooseQuant(service);
    return (inUse ?? selected).id;
  }
  const chosen = service.preferences.choices.tts_models?.[engine.id];
  return engine.curated_models?.find(({ repo_id }) => repo_id === chosen)?.repo_id ?? engine.model;
}

export const localModelOf = ({ preferences }: Service, engine: string): string | undefined =>
  preferences.choices.local_models?.[engine];

/** Nothing is spoken with a model that is missing, or whose terms nobody has accepted. */
export async function requireVoiceModel(service: Service, signal: AbortSignal): Promise<void> {
  const { activeEngine: engine, downloads, shelf, terms } = service;
  const local = localModelOf(service, engine.id);
  if (local) {
    if (readAbout(local)) return;
    throw new Refusal(409, 'The folder with the local model of this engine cannot be read');
  }
  const id = modelOf(service, engine);
  const model = findModel(id);
  if (model) terms.require(model);
  if (shelf.has(id)) return;
  if (engine.id !== GGUF_ENGINE)
    throw new Refusal(409, {
      error: 'model_not_downloaded',
      repo_id: id,
      message: 'The model of this engine is not downloaded yet',
    });
  // Its weights come with the first take, which tells how far they are.
  service.loading = {
    stage: 'downloading',
    get progress() {
      const { bytes_done = 0, total_bytes = Infinity } = downloads.find(id) ?? {};
      return Math.round((bytes_done / total_bytes) * 100);
    },
  };
  service.announce('model_status');
  try {
    await downloads.fetch(requireParcel(id), signal);
  } finally {
    service.loading = undefined;
    service.announce('model_status');
  }
}

const PLAIN: Sound = { pitch: 0, pace: 1, brightness: 0 };

/** What the model of an engine adds to a voice, as its own files say. */
export function soundOf(service: Service, engine: Engine): Sound {
  const local = localModelOf(service, engine.id);
  const { sound } = (local ? readAbout(local) : service.shelf.about(modelOf(service, engine))) ?? {};
  const { pitch, pace, brightness } = { ...PLAIN, ...sound };
  return { pitch, pace, brightness };
}
