import { route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

export const model = [
  route('GET /model/status', 'Whether a model is being loaded', ({ service: { loading, loaded } }) => ({
    status: loading ? 'loading' : loaded ? 'ready' : 'idle',
    loading: loading !== undefined,
    ...(loading && { sub_stage: loading.stage, progress: loading.progress }),
  })),

  route('GET /model/loaded', 'The models in memory', ({ service: { loaded, activeEngine } }) => ({
    models: loaded
      ? [
          {
            id: 'tts',
            name: activeEngine.display_name,
            checkpoint: activeEngine.model,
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
