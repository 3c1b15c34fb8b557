import { ENGINES, LISTENER } from '../engines/catalogue.ts';
import { oneOf, optional, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { canListen } from '../speech/reference.ts';
import { requireEngine } from '../speech/studio.ts';

const LISTENER_ENGINE = 'built-in-listener';

function describe(service: Service) {
  const { shelf, activeEngine, conditions } = service;
  const backends = ENGINES.map(({ sidecar, ...engine }) => {
    const available = shelf.isAvailable(requireEngine(engine.id));
    return {
      ...engine,
      model: undefined,
      available,
      ...(!available && { reason: 'This engine is installed on request.' }),
      one_click_install: sidecar === true,
      effective_device: 'cpu',
      output_sample_rate: 24_000,
      output_channels: 1,
      ...(conditions.routing && { routing_status: conditions.routing.status }),
    };
  });
  return {
    tts: { active: activeEngine.id, active_model: activeEngine.model, backends },
    asr: {
      active: LISTENER_ENGINE,
      active_model: LISTENER.repo_id,
      backends: [
        { id: LISTENER_ENGINE, display_name: LISTENER.label, available: canListen(service), effective_device: 'cpu' },
      ],
    },
    llm: { active: 'off', backends: [] },
  };
}

export const engines = [
  route('GET /engines', 'The engines of every family', ({ service }) => describe(service)),
  route('GET /engines/tts', 'The engines that speak', ({ service }) => describe(service).tts),

  route('GET /engines/translation', 'The engines that translate: none here', () => ({
    engines: [],
    active: null,
    sandboxed: true,
  })),

  jsonRoute(
    'POST /engines/select',
    'Choose the engine of a family',
    { family: oneOf('tts', 'asr', 'llm'), backend_id: text, model_id: optional(text) },
    async ({ service }, { family, backend_id }) => {
      if (family === 'tts') {
        const engine = requireEngine(backend_id);
        if (!service.shelf.isAvailable(engine)) throw new Refusal(409, 'This engine is not installed yet');
        await service.preferences.change({ tts_engine: engine.id });
        service.loaded = false;
        service.announce('model_status');
        return { active: engine.id, routing_status: engine.routing_status, routing_reason: engine.routing_reason };
      }
      // The other families have nothing to choose from.
      const only = family === 'asr' ? LISTENER_ENGINE : 'off';
      if (backend_id !== only) throw new Refusal(404, `There is no engine "${backend_id}"`);
      return { active: backend_id, routing_status: 'cpu' };
    },
  ),

  route('GET /engines/{id}/health', 'Whether an engine answers', ({ service, params }) => {
    const engine = requireEngine(params['id'] ?? '');
    const ok = service.shelf.isAvailable(engine) && service.shelf.has(engine.model);
    return { ok, latency_ms: 1, message: ok ? 'The engine is ready.' : 'The engine is not installed.' };
  }),

  route('GET /engines/sidecar/{id}/install/status', 'How the installation of an engine goes', ({ service, params }) => {
    const engine = requireEngine(params['id'] ?? '');
    const job = service.shelf.job(engine.id);
    const states: Record<string, string> = { failed: 'failed', done: 'done', cancelled: 'cancelled' };
    return {
      installed: service.shelf.isAvailable(engine),
      repair_available: false,
      install_allowed: true,
      ...(job && {
        job: {
          state: states[job.state] ?? 'running',
          error: job.error,
          remediation: job.error && 'Check the free space of the disk, then try again.',
        },
      }),
    };
  }),

  route('POST /engines/sidecar/{id}/install', 'Install an engine', ({ service, params }) => {
    const engine = requireEngine(params['id'] ?? '');
    if (!engine.sidecar) throw new Refusal(409, 'This engine needs no installation');
    service.shelf.installEngine(engine);
    return {};
  }),

  ...(['GET', 'POST'] as const).map((method) =>
    route(`${method} /engines/dedirarur-gguf/gpu-offer`, 'A faster engine for a graphics processor: none here', () => ({
      show: false,
      eligible: false,
      active: false,
    })),
  ),
];
