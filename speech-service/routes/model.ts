/*
 * Tells which models are in memory and how loading goes, and unloads them. The speech model is
 * tracked by flags on the service itself, while those for listening and for telling speakers apart
 * are held by service.engines. That is why inMemory gathers its list from three sources and unload
 * takes two ways.
 */
import type { LoadedModel } from '#shared/wire/models.ts';
import * as routes from '#shared/wire/routes/model.ts';
import { listening } from '../engines/availability.ts';
import { describeDiarisers } from '../engines/diarisers.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say, sayPhrase } from '../texts.ts';

/**
 * Each part adds one entry or none, so the list is empty when nothing is loaded. The ids given
 * here are the ones that unload accepts.
 */
function inMemory(service: Service): LoadedModel[] {
  const { activeEngine, loaded, engines } = service;
  const { label = '', model: listener, weights } = listening(service);
  const diariser = describeDiarisers(service);
  return [
    ...(loaded
      ? [
          {
            id: 'tts',
            name: sayPhrase(activeEngine.display_name),
            checkpoint: activeEngine.model,
            is_active_engine: true,
          },
        ]
      : []),
    ...(weights && engines.isLoaded(weights) ? [{ id: 'asr', name: label, checkpoint: listener }] : []),
    ...(diariser.loaded ? [{ id: 'diarization', name: diariser.label!, checkpoint: diariser.model }] : []),
  ].map((model) => ({ ...model, device: 'cpu', unloadable: true }));
}

export const model = serve(routes, {
  // Loading wins over the other states and hides an earlier failure. When nothing loads or is
  // loaded and loadFailure is set, status is 'idle' while sub_stage is 'error', so a client has to
  // read both.
  status: ({ service: { loading, loaded, loadFailure } }) => ({
    status: loading ? 'loading' : loaded ? 'ready' : 'idle',
    loading: loading !== undefined,
    sub_stage: loading ? loading.stage : loadFailure && 'error',
    progress: loading?.progress,
    error: loading ? undefined : loadFailure,
  }),

  loaded: ({ service }) => ({ models: inMemory(service) }),

  unload: ({ service, params: { id } }) => {
    // For 'tts' only the flag is cleared. The other two ids share one call, which is not told
    // which of them was meant.
    if (id === 'tts') service.loaded = false;
    else if (id === 'asr' || id === 'diarization') service.engines.unload();
    else throw notFound(say('Model not found'));
    service.announce('model_status');
    return { success: true };
  },
});
