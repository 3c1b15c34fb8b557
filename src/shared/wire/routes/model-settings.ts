/*
 * Settings for where models lie: the common folder, and for each speaking engine a folder that the
 * user brought. The terms of an engine are accepted here as well. Folders are not sent as paths by
 * name but through a text called `authorization`.
 */
import type { LocalModelDiscovery, LocalModelPathState } from '../engines.ts';
import { flag, text } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { ModelsDirectoryState } from '../storage.ts';

export const folder = route('GET /api/settings/storage/models-dir', {
  summary: 'Where models are kept',
  gives: gives<ModelsDirectoryState>(),
});

export const changeFolder = route('PUT /api/settings/storage/models-dir', {
  summary: 'Keep models in another folder from the next start on',
  json: { authorization: text },
  gives: gives<ModelsDirectoryState>(),
});

export const acceptEngineTerms = route('POST /api/settings/license', {
  summary: 'Accept the terms of an engine',
  json: { engine_id: text, accepted: flag },
  gives: gives<object>(),
});

/**
 * Reading, changing and forgetting share this path and differ by method; all three answer with a
 * `LocalModelPathState`.
 */
export const localModel = route('GET /api/settings/engines/tts/{engine}/local-model', {
  summary: 'The folder with the model of an engine, if the user brought one',
  gives: gives<LocalModelPathState>(),
});

export const changeLocalModel = route('PUT /api/settings/engines/tts/{engine}/local-model', {
  summary: 'Speak with the model in a folder',
  json: { authorization: text },
  gives: gives<LocalModelPathState>(),
});

export const forgetLocalModel = route('DELETE /api/settings/engines/tts/{engine}/local-model', {
  summary: 'Go back to the model of the engine',
  gives: gives<LocalModelPathState>(),
});

/**
 * Takes the same body as `changeLocalModel` but answers with what was found, so looking and
 * choosing remain two steps.
 */
export const findLocalModels = route('POST /api/settings/engines/tts/{engine}/local-model/discover', {
  summary: 'Look for models in a folder',
  json: { authorization: text },
  gives: gives<LocalModelDiscovery>(),
});
