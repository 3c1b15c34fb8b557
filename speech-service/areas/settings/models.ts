/*
 * Settles where models are kept, which engine terms are accepted, and which engine speaks with a
 * model the user brought. Folders are not taken from a request as paths: it carries an
 * authorization, which redeem exchanges for a path under a stated purpose. Looking for models
 * hands out such authorizations for the valid folders it finds, and the route that chooses a model
 * redeems them. The choices end up in the preferences, and replies are built anew from the state
 * of the service.
 */
import { mkdir } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { ModelsDirectoryState } from '#shared/wire/storage.ts';
import type { LocalModelDiscovery, LocalModelPathState } from '#shared/wire/engines.ts';
import { ENGINES } from '../../engines/catalogue.ts';
import { flag, text } from '../../http/fields.ts';
import { type Call, jsonRoute, route } from '../../http/route.ts';
import { isFolder } from '../../machine/disk.ts';
import { describeFolder, discover, validate } from '../../models/local-models.ts';
import { LOCAL_MODEL_ENGINES, localModelOf } from '../../engines/voice-model.ts';
import { notFound, Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';
import { grant, redeem } from '../../state/grants.ts';

/**
 * Compares the chosen folder with the one the shelf is using. If /b is chosen while /a is in use,
 * a restart is required as long as /b exists. If /b can't be found, it is reported as away and no
 * restart is asked for.
 */
function describeModelsDir({ settings, preferences, shelf }: Service): ModelsDirectoryState {
  const configured = preferences.choices.models_dir ?? '';
  // An empty choice stands for the default folder, so clearing the choice also requires a restart
  // if another folder is in use.
  const other = (configured || settings.modelsDir) !== shelf.modelsDir;
  const away = other && configured !== '' && !isFolder(configured);
  return {
    configured,
    effective: shelf.modelsDir,
    default: settings.modelsDir,
    restart_required: other && !away,
    away,
  };
}

const folder = [
  route('GET /api/settings/storage/models-dir', 'Where models are kept', ({ service }) => describeModelsDir(service)),
  jsonRoute(
    'PUT /api/settings/storage/models-dir',
    'Keep models in another folder from the next start on',
    { authorization: text },
    async ({ service }, { authorization }) => {
      const path = await redeem(service.settings.dataDir, authorization, { kind: 'models_dir' });
      // An empty path skips this check and the creation of a folder, and is saved as the choice
      // for the default.
      if (path && !isAbsolute(path)) throw new Refusal(422, 'The folder needs a whole path');
      // With recursive, a folder that is already there is no error. A folder that can't be made
      // throws here, before the choice is saved.
      if (path) await mkdir(path, { recursive: true });
      await service.preferences.change({ models_dir: path });
      return describeModelsDir(service);
    },
  ),
];

const terms = jsonRoute(
  'POST /api/settings/license',
  'Accept the terms of an engine',
  { engine_id: text, accepted: flag },
  async ({ service }, { engine_id, accepted }) => {
    // Engines that need no terms are answered like unknown ones.
    if (!ENGINES.some(({ id, terms: needed }) => needed && id === engine_id)) throw notFound('Engine');
    await service.preferences.change(({ engine_terms = [] }) => {
      // The engine is taken out first in either case, so accepting twice still leaves it in the
      // list once.
      const others = engine_terms.filter((id) => id !== engine_id);
      return { engine_terms: accepted ? [...others, engine_id] : others };
    });
    return {};
  },
);

const PLACE = '/api/settings/engines/tts/{engine}/local-model';
/**
 * The engine is part of the purpose. Granting and redeeming both build it here, so the two have to
 * stay in step.
 */
const purposeOf = (engine: string) => ({ kind: 'models_dir', scope: `local-model-discover:${engine}` });

function engineOf({ params }: Call) {
  const engine = params['engine'] ?? '';
  // Runs before an authorization is redeemed, so an unknown engine does not use one up.
  if (!LOCAL_MODEL_ENGINES.includes(engine)) throw notFound('Engine');
  return engine;
}

function describeLocalModel(service: Service, engine: string): LocalModelPathState {
  // Without a folder of the user's, only a validation of nothing is reported. The loading state
  // belongs to the service's active engine; any other engine shows as not loaded, and loading wins
  // over loaded.
  const path = localModelOf(service, engine);
  const active = service.activeEngine.id === engine;
  return {
    ...(path ? describeFolder(path) : { validation: validate(undefined) }),
    loading: { status: active && service.loading ? 'loading' : active && service.loaded ? 'loaded' : 'not_loaded' },
  };
}

async function useLocalModel(service: Service, engine: string, path: string | undefined) {
  // The model is not swapped while speech is being generated; the request is refused with a
  // conflict.
  if (service.activity.names.includes('generate')) throw new Refusal(409, 'The engine is speaking');
  await service.preferences.change(({ local_models = {} }) => {
    // Takes the engine's entry out and adds it again only if there is a path, so an undefined path
    // goes back to the engine's own model.
    const { [engine]: _, ...others } = local_models;
    return { local_models: path ? { ...others, [engine]: path } : others };
  });
  // Comes after the new choice is saved and before the announcement, so whoever asks for the state
  // on hearing it finds the model not loaded.
  service.loaded = false;
  service.announce('model_status');
  return describeLocalModel(service, engine);
}

const localModels = [
  route(`GET ${PLACE}`, 'The folder with the model of an engine, if the user brought one', (call) =>
    describeLocalModel(call.service, engineOf(call)),
  ),

  jsonRoute(
    `PUT ${PLACE}`,
    'Speak with the model in a folder',
    { authorization: text },
    async (call, { authorization }) => {
      const engine = engineOf(call);
      const path = await redeem(call.service.settings.dataDir, authorization, purposeOf(engine));
      // The folder is checked again here, since its content may have changed after the
      // authorization was granted.
      const { status, code } = validate(path);
      if (status !== 'valid')
        throw new Refusal(422, { code, message: 'This folder holds no model that this engine can use' });
      return await useLocalModel(call.service, engine, path);
    },
  ),

  route(`DELETE ${PLACE}`, 'Go back to the model of the engine', (call) =>
    useLocalModel(call.service, engineOf(call), undefined),
  ),

  jsonRoute(
    `POST ${PLACE}/discover`,
    'Look for models in a folder',
    { authorization: text },
    async (call, { authorization }): Promise<LocalModelDiscovery> => {
      const engine = engineOf(call);
      const { dataDir } = call.service.settings;
      // The folders are set apart from the rest of the result, which goes into the reply as it is.
      const { candidates, ...extent } = await discover(
        await redeem(dataDir, authorization, purposeOf(engine)),
        call.signal,
      );
      // Only a valid folder gets an authorization of its own, which the PUT route can redeem for
      // this engine. The others are still listed, with the validation that tells why they can't be
      // chosen.
      const described = candidates.map(async (path) => {
        const found = describeFolder(path);
        return found.validation.status === 'valid'
          ? { ...found, authorization: await grant(dataDir, path, purposeOf(engine)) }
          : found;
      });
      // The grants are made side by side, and the candidates keep the order in which they were
      // found.
      return { ...extent, candidates: await Promise.all(described) };
    },
  ),
];

export const modelSettings = [...folder, terms, ...localModels];
