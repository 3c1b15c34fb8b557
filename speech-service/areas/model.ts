import { route } from '../http/route.ts';
import { modelOf } from '../models/voice-model.ts';
import { notFound } from '../refusal.ts';

export const model = [
  route('GET /model/status', 'Whether a model is being loaded', ({ service: { loading, loaded } }) => ({
    status: loading ? 'loading' : loaded ? 'ready' : 'idle',
    loading: loading !== undefined,
    ...(loading && { sub_stage: loading.stage, progress: loading.progress }),
  })),

  route('GET /model/loaded', 'The models in memory', ({ service }) => ({
    models: service.loaded
      ? [
          {
            id: 'tts',
            name: service.activeEngine.display_name,
            checkpoint: modelOf(service, service.activeEngine),
            device: 'cpu',
            unloadable: true,
            is_active_engine: true,
          },
        ]
      : [],
  })),

  route('POST /model/unload/{id}', 'Free the memory of a model', ({ service, params }) => {
    if (params['id'] !== 'tts') throw notFound('Model');
    service.loaded = false;
    service.announce('model_status');
    return { success: true };
  }),
];
