import { GGUF_ENGINE, OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { EngineHealthResult, PackageInstallStatus } from '#shared/wire/engines.ts';
import type { LanguagePair } from '#shared/wire/dubbing.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import * as packageRoutes from '#shared/wire/routes/engine-packages.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import * as ggufRoutes from '#shared/wire/routes/gguf-engine.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';
import { sourceLanguageOf } from '../dubbing/transcribe.ts';
import { describeEngines, lacksModel, packageIdOf, whyNotListening } from '../engines/availability.ts';
import { requireEngine } from '../engines/catalogue.ts';
import { describeDiarisers, selectDiariser } from '../engines/diarisers.ts';
import { AUDIOCPP_RUNTIME, requireParcel } from '../engines/packages.ts';
import { chooseQuant, findQuant, QUANT_VARIABLE, QUANTS } from '../engines/quants.ts';
import { RECOGNISERS } from '../engines/recognisers.ts';
import { selectEngine } from '../engines/select.ts';
import { testSpeaker } from '../studio/self-test.ts';
import { describeTranslators, installTranslator, lacksTranslator, selectTranslator } from '../engines/translators.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { isRunning } from '../models/downloads.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { howToGetLanguages, knownWays, languageName } from '../translation/translate-lines.ts';

async function checkHealth(service: Service, id: string, signal: AbortSignal): Promise<EngineHealthResult> {
  const recogniser = RECOGNISERS.find((one) => one.id === id);
  if (id === OUTSIDE_ASR_ENGINE) {
    const { ok, latency_ms = 0, detail, status } = await service.transcriptionServer.test(signal);
    return { ok, latency_ms, message: ok ? 'The server answers.' : (detail ?? status) };
  }
  if (recogniser) {
    const reason = whyNotListening(service, recogniser) ?? lacksModel(service, id);
    return { ok: reason === undefined, latency_ms: 0, message: reason ?? 'The engine is ready.' };
  }
  const { ok, duration_ms, message } = await testSpeaker(service, requireEngine(id), signal);
  return { ok, latency_ms: duration_ms, message };
}

const families = serve(engineRoutes, {
  list: ({ service }) => describeEngines(service),
  speakers: ({ service }) => describeEngines(service).tts,
  select: ({ service }, choice) => selectEngine(service, choice),
  health: ({ service, params, signal }) => checkHealth(service, params.id, signal),
  diarisers: ({ service }) => describeDiarisers(service),
  selectDiariser: ({ service }, { engine_id }) => selectDiariser(service, engine_id),
});

/** Without a known source nothing can be missing yet. */
async function pairsOf(
  { service, signal }: Pick<Call, 'service' | 'signal'>,
  { source_lang, target_langs, job_id = '' }: BodyOf<typeof translatorRoutes.packs>,
) {
  const dub = service.dubs.find(job_id);
  const source = source_lang || (dub && sourceLanguageOf(dub));
  const hasWay = source ? await knownWays(signal) : () => true;
  return target_langs.map((target): LanguagePair => ({
    source_lang: source ?? '',
    target_lang: target,
    installed: hasWay(source ?? '', target),
  }));
}

const translators = serve(translatorRoutes, {
  list: ({ service, signal }) => describeTranslators(service, signal),

  packs: async (call, wish) => ({ pairs: await pairsOf(call, wish) }),

  installPacks: async (call, wish) => {
    if (lacksTranslator(call.service)) await installTranslator(call.service, 'argos', call.signal);
    const missing = (await pairsOf(call, wish)).filter(({ installed }) => !installed);
    if (missing.length === 0) return {};
    const names = missing.map(
      ({ source_lang: from, target_lang: to }) => `${languageName(from)} → ${languageName(to)}`,
    );
    throw new Refusal(409, `${names.join(', ')}: ${howToGetLanguages}`);
  },

  install: async ({ service, params, signal }) => {
    await installTranslator(service, params.id, signal);
    return {};
  },

  select: ({ service }, { engine_id }) => selectTranslator(service, engine_id),
});

/** An install as readers of engines know it, beside the list of model downloads. */
function describeInstall({ shelf, downloads }: Service, parcel: string): PackageInstallStatus {
  const job = downloads.find(parcel);
  const { complete, bytes } = shelf.presence(parcel);
  return {
    installed: complete,
    repair_available: !complete && bytes > 0 && !(job && isRunning(job)),
    install_allowed: true,
    job: job && {
      state: isRunning(job) ? 'running' : job.state,
      progress: job.total_bytes ? job.bytes_done / job.total_bytes : 0,
      error: job.error,
      docs_topic: job.docs_topic,
      remediation: job.error && 'Check the connection and the free space of the disk, then try again.',
    },
  };
}

const packages = serve(packageRoutes, {
  status: ({ service, params }) => describeInstall(service, packageIdOf(requireEngine(params.id))),

  install: ({ service, params }) => {
    const engine = requireEngine(params.id);
    if (engine.installs !== 'package') throw new Refusal(409, 'This engine needs no installation');
    service.downloads.start(requireParcel(packageIdOf(engine)));
    return {};
  },

  runtimeStatus: ({ service }) => {
    const { job, ...state } = describeInstall(service, AUDIOCPP_RUNTIME);
    return { ...state, supported: true, job: job && { ...job, state: job.state === 'failed' ? 'error' : job.state } };
  },

  installRuntime: ({ service }) => {
    service.downloads.start(requireParcel(AUDIOCPP_RUNTIME));
    return {};
  },
});

function requireQuant(quant: string) {
  const found = findQuant(quant);
  if (!found) throw new Refusal(404, `There are no weights "${quant}"`);
  return found;
}

const NO_OFFER = { show: false, eligible: false, active: false };

const gguf = serve(ggufRoutes, {
  quants: ({ service }) => {
    const { recommended, selected, inUse, source } = chooseQuant(service);
    const jobs = QUANTS.map(({ id, quant }) => ({ quant, job: service.downloads.find(id) }));
    const { quant, job } = jobs.find((one) => one.job && isRunning(one.job)) ?? jobs.find((one) => one.job) ?? {};
    return {
      options: QUANTS.map((one) => ({
        quant: one.quant,
        tag: one.tag,
        installed: service.shelf.has(one.id),
        approx_size_mb: one.megabytes,
      })),
      recommended: recommended.quant,
      selected: selected.quant,
      selection: source === 'auto' ? 'auto' : selected.quant,
      selection_source: source,
      env_var: QUANT_VARIABLE,
      hardware: { backend: 'cpu', gpu_name: null, device: 'cpu' },
      download: job
        ? {
            state: isRunning(job) ? 'running' : job.state,
            quant,
            bytes_done: job.bytes_done,
            bytes_total: job.total_bytes,
            error: job.error,
          }
        : { state: 'idle' },
      in_use: inUse?.quant ?? null,
      runtime: { ready: true, problem: null },
    };
  },

  selectQuant: async ({ service }, { quant }) => {
    if (chooseQuant(service).source === 'env') throw new Refusal(409, `${QUANT_VARIABLE} decides the size`);
    await service.preferences.change({ gguf_quant: quant === 'auto' ? undefined : requireQuant(quant).quant });
    return {};
  },

  downloadQuant: ({ service }, { quant }) => {
    service.downloads.start(requireParcel(requireQuant(quant).id));
    return {};
  },

  selfTest: ({ service, signal }) => testSpeaker(service, requireEngine(GGUF_ENGINE), signal),
  gpuOffer: () => NO_OFFER,
  answerGpuOffer: () => NO_OFFER,
});

export const engines = [...families, ...translators, ...packages, ...gguf];
