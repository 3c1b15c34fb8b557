/*
 * Reports which models are in memory and how loading goes, and frees them on request. There are at
 * most two, tts for speaking and asr for listening, and unloading goes by the same two ids. All of
 * it rests on flags of the service: unloading sets loaded or listens to false, and the list is
 * built from them.
 */
import type { LoadedModel, LoadedModels, ModelStatus, ModelUnloaded } from '#shared/wire/models.ts';
import { listening } from '../engines/availability.ts';
import { route } from '../http/route.ts';
import { modelOf } from '../engines/voice-model.ts';
import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';

function inMemory(service: Service): LoadedModel[] {
  const { activeEngine, loaded, listens } = service;
  const { model: listener } = listening(service);
  // Each part spreads one entry or none, and the last step adds what both have in common. The asr
  // entry needs a known listener as well as the flag.
  return [
    ...(loaded
      ? [
          {
            id: 'tts',
            name: activeEngine.display_name,
            checkpoint: modelOf(service, activeEngine),
            is_active_engine: true,
          },
        ]
      : []),
    ...(listens && listener ? [{ id: 'asr', name: listener.label, checkpoint: listener.repo_id }] : []),
  ].map((model) => ({ ...model, device: 'cpu', unloadable: true }));
}

/**
 * A load under way hides an earlier failure. Once nothing is loading, that failure shows as
 * sub_stage error beside a status of idle or ready.
 */
export const model = [
  route(
    'GET /model/status',
    { summary: 'Whether a model is being loaded', guests: true },
    ({ service: { loading, loaded, loadFailure } }): ModelStatus => ({
      status: loading ? 'loading' : loaded ? 'ready' : 'idle',
      loading: loading !== undefined,
      sub_stage: loading ? loading.stage : loadFailure && 'error',
      progress: loading?.progress,
      error: loading ? undefined : loadFailure,
    }),
  ),

  route('GET /model/loaded', { summary: 'The models in memory', guests: true }, ({ service }): LoadedModels => ({
    models: inMemory(service),
  })),

  route('POST /model/unload/{id}', 'Free the memory of a model', ({ service, params }): ModelUnloaded => {
    const { id } = params;
    // Not checked for being loaded first, so asking twice gives the same answer.
    if (id === 'tts') service.loaded = false;
    else if (id === 'asr') service.listens = false;
    else throw notFound('Model');
    // An unknown id has thrown by now, so only a real id is announced.
    service.announce('model_status');
    return { success: true };
  }),
];
