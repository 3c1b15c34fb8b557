/*
 * Settles where models are kept, which engines' terms are accepted and which folder of the user's
 * the built-in voice speaks with. Paths don't arrive as such: a request carries an authorization,
 * which is redeemed for the path under a stated purpose. Searching for local models hands out new
 * authorizations, and changing the local model redeems one of them.
 */
import { isAbsolute } from 'node:path';
import { makeFolder } from '#node/files/make-folder.ts';
import { grantPath } from '#node/files/path-grant.ts';
import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { ModelsDirectoryState } from '#shared/wire/storage.ts';
import type { LocalModelPathState } from '#shared/wire/engines.ts';
import * as routes from '#shared/wire/routes/model-settings.ts';
import { ENGINES } from '../../engines/catalogue.ts';
import { serve } from '../../http/serve.ts';
import { isFolder } from '../../machine/disk.ts';
import { describeFolder, discover, validate } from '../../models/local-models.ts';
import { localModelOf } from '../../engines/voice-model.ts';
import { notFound, Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';
import { redeem } from '../../state/grants.ts';
import { say } from '../../texts.ts';

/**
 * Compares the folder in use with the one that the preferences ask for. With /a in use and /b
 * configured, a restart is required if /b is a folder, and the models that /b lacks are listed. If
 * /b isn't there, it is away and no restart is asked for. The default folder is never reported as
 * away.
 */
function describeModelsDir({ settings, preferences, shelf }: Service): ModelsDirectoryState {
  const configured = preferences.choices.models_dir ?? '';
  const next = configured || settings.modelsDir;
  const other = next !== shelf.modelsDir;
  const away = other && configured !== '' && !isFolder(configured);
  return {
    configured,
    effective: shelf.modelsDir,
    default: settings.modelsDir,
    restart_required: other && !away,
    ...(other && !away && { left_behind: shelf.lackingIn(next) }),
    away,
  };
}

/**
 * The scope holds the engine, and granting and redeeming both use this purpose. If they differed,
 * a folder found by the search could not be chosen.
 */
const purposeOf = (engine: string) => ({ kind: 'models_dir', scope: `local-model-discover:${engine}` });

/** Only the built-in voice can speak with a model from a folder of the user's. */
function requireLocal(engine: string) {
  if (engine !== FIRST_ENGINE) throw notFound(say('Engine not found'));
  return engine;
}

function describeLocalModel(service: Service, engine: string): LocalModelPathState {
  // Without a chosen folder, validation is still described, by validating undefined. An engine
  // that isn't the active one shows as not loaded, and loading wins over loaded.
  const path = localModelOf(service, engine);
  const active = service.activeEngine.id === engine;
  return {
    ...(path ? describeFolder(path) : { validation: validate(undefined) }),
    loading: { status: active && service.loading ? 'loading' : active && service.loaded ? 'loaded' : 'not_loaded' },
  };
}

async function speakWith(service: Service, engine: string, path: string | undefined) {
  // Comes before any change, so a refusal leaves both the choice and the loaded model as they
  // were.
  if (service.activity.names.includes('generate')) throw new Refusal(409, say('The engine is speaking'));
  await service.preferences.change(({ local_models = {} }) => {
    // The engine's earlier folder is taken out first. Without a path it stays out, which is how a
    // local model is forgotten; the folders of other engines are kept.
    const { [engine]: _, ...others } = local_models;
    return { local_models: path ? { ...others, [engine]: path } : others };
  });
  // Set before the announcement, so that whoever asks for the status upon it doesn't see the
  // earlier model as loaded.
  service.loaded = false;
  service.announce('model_status');
  return describeLocalModel(service, engine);
}

export const modelSettings = serve(routes, {
  folder: ({ service }) => describeModelsDir(service),

  changeFolder: async ({ service }, { authorization }) => {
    const path = await redeem(service.settings.dataDir, authorization, { kind: 'models_dir' });
    // An empty path skips this check and the making of the folder. Kept as the choice, it leads
    // back to the default folder.
    if (path && !isAbsolute(path)) throw new Refusal(422, say('The folder needs a whole path'));
    if (path) await makeFolder(path);
    await service.preferences.change({ models_dir: path });
    // The folder in use isn't changed here, so the reply can say that a restart is required.
    return describeModelsDir(service);
  },

  acceptEngineTerms: async ({ service }, { engine_id, accepted }) => {
    // Only an engine of the catalogue that has terms can have them accepted.
    if (!ENGINES.some(({ id, terms: needed }) => needed && id === engine_id)) throw notFound(say('Engine not found'));
    await service.preferences.change(({ engine_terms = [] }) => {
      // Taken out before it is added, so accepting twice leaves a single entry, and taking consent
      // back needs no case of its own.
      const others = engine_terms.filter((id) => id !== engine_id);
      return { engine_terms: accepted ? [...others, engine_id] : others };
    });
    return {};
  },

  localModel: ({ service, params }) => describeLocalModel(service, requireLocal(params.engine)),

  changeLocalModel: async ({ service, params }, { authorization }) => {
    const engine = requireLocal(params.engine);
    const path = await redeem(service.settings.dataDir, authorization, purposeOf(engine));
    // The authorization only yields a path. Whether a usable model lies there is checked now,
    // before the choice is kept.
    const { status, code } = validate(path);
    if (status !== 'valid')
      throw new Refusal(422, { code, message: say('This folder holds no model that this engine can use') });
    return await speakWith(service, engine, path);
  },

  forgetLocalModel: ({ service, params }) => speakWith(service, requireLocal(params.engine), undefined),

  findLocalModels: async ({ service, params, signal }, { authorization }) => {
    const engine = requireLocal(params.engine);
    const { dataDir } = service.settings;
    const { candidates, ...extent } = await discover(await redeem(dataDir, authorization, purposeOf(engine)), signal);
    // Only a folder with a valid model gets an authorization to choose it with. The others are
    // still listed, with the validation that tells why they can't be used.
    const described = candidates.map(async (path) => {
      const found = describeFolder(path);
      return found.validation.status === 'valid'
        ? { ...found, authorization: await grantPath(dataDir, path, purposeOf(engine)) }
        : found;
    });
    return { ...extent, candidates: await Promise.all(described) };
  },
});
