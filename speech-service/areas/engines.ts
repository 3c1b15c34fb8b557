/*
 * Shows, chooses, tests and installs the engines that speak, listen, translate and tell speakers
 * apart. State is read afresh from the service: the shelf knows what is on disk, downloads knows
 * the running and past jobs, and preferences holds choices. The install routes for packages and
 * weights only start a download and return at once, so clients follow progress through the
 * matching status routes. Health checks differ by engine, since some are tried out and others are
 * judged by what is present. Three lists of routes are joined at the end.
 */
import { GGUF_ENGINE, OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { EngineHealthResult, GgufQuantStatus, GpuOffer, PackageInstallStatus } from '#shared/wire/engines.ts';
import type { LanguagePair, LanguagePairs } from '#shared/wire/dubbing.ts';
import { sourceLanguageOf } from '../dubbing/transcribe.ts';
import { describeEngines, listening, packageIdOf, whyNotListening } from '../engines/availability.ts';
import { requireEngine } from '../engines/catalogue.ts';
import { describeDiarisers, selectDiariser } from '../engines/diarisers.ts';
import { AUDIOCPP_RUNTIME, requireParcel } from '../engines/packages.ts';
import { chooseQuant, findQuant, QUANT_VARIABLE, QUANTS } from '../engines/quants.ts';
import { RECOGNISERS } from '../engines/recognisers.ts';
import { selectEngine } from '../engines/select.ts';
import { testSpeaker } from '../studio/self-test.ts';
import { describeTranslators, installTranslator, lacksTranslator, selectTranslator } from '../engines/translators.ts';
import { list, oneOf, optional, text } from '../http/fields.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { isRunning } from '../models/downloads.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { howToGetLanguages, knownWays, languageName } from '../translation/translate-lines.ts';

/**
 * Both pack routes take the same fields, so a client can ask for the status and then install with
 * an identical body.
 */
const languagePacks = { source_lang: optional(text), target_langs: list, job_id: optional(text) };

/** Without a known source nothing can be missing yet. */
async function pairsOf(
  { service, signal }: Call,
  wish: { source_lang?: string | undefined; target_langs: unknown[]; job_id?: string | undefined },
) {
  // Targets that are not strings are dropped, so the answer can be shorter than the list that was
  // sent.
  const targets = wish.target_langs.filter((target) => typeof target === 'string');
  const dub = service.dubs.find(wish.job_id ?? '');
  // A source named in the request goes before the one known from the dub; an empty one counts as
  // missing.
  const source = wish.source_lang || (dub && sourceLanguageOf(dub));
  // knownWays is asked once for the list and gives a test for pairs. Without a source the test
  // says yes to any pair, and the answer carries an empty source_lang.
  const hasWay = source ? await knownWays(signal) : () => true;
  return targets.map((target): LanguagePair => ({
    source_lang: source ?? '',
    target_lang: target,
    installed: hasWay(source ?? '', target),
  }));
}

const families = [
  route('GET /engines', { summary: 'The engines of every family', guests: true }, ({ service }) =>
    describeEngines(service),
  ),
  route(
    'GET /engines/tts',
    { summary: 'The engines that speak', guests: true },
    ({ service }) => describeEngines(service).tts,
  ),

  jsonRoute(
    'POST /engines/select',
    'Choose the engine of a family',
    { family: oneOf('tts', 'asr', 'llm'), backend_id: text, model_id: optional(text) },
    ({ service }, choice) => selectEngine(service, choice),
  ),

  route('GET /engines/{id}/health', 'Whether an engine works, found out by trying', (call) => checkHealth(call)),

  route('GET /engines/translation', { summary: 'The engines that translate', guests: true }, ({ service, signal }) =>
    describeTranslators(service, signal),
  ),
  jsonRoute(
    'POST /engines/translation/argos/packs/status',
    { summary: 'Which languages the translator has for a dub', guests: true },
    languagePacks,
    async (call, wish): Promise<LanguagePairs> => ({ pairs: await pairsOf(call, wish) }),
  ),
  jsonRoute(
    'POST /engines/translation/argos/packs/install',
    'Add languages to the translator',
    languagePacks,
    async (call, wish) => {
      // The translator must be there before its languages can be judged, so it is installed first
      // when it is lacking.
      if (lacksTranslator(call.service)) await installTranslator(call.service, 'argos', call.signal);
      const missing = (await pairsOf(call, wish)).filter(({ installed }) => !installed);
      // This route adds no languages itself: it succeeds when none is missing.
      if (missing.length === 0) return {};
      const names = missing.map(
        ({ source_lang: from, target_lang: to }) => `${languageName(from)} → ${languageName(to)}`,
      );
      // The refusal lists the missing pairs, as in "A → B, A → C", followed by how to get them.
      throw new Refusal(409, `${names.join(', ')}: ${howToGetLanguages}`);
    },
  ),
  route('POST /engines/translation/{id}/install', 'Install an engine that translates', async (call) => {
    await installTranslator(call.service, call.params['id'] ?? '', call.signal);
    return {};
  }),
  jsonRoute(
    'POST /engines/translation/select',
    'Choose the engine that translates',
    { engine_id: text },
    ({ service }, { engine_id }) => selectTranslator(service, engine_id),
  ),

  route('GET /engines/diarisation', { summary: 'The engines that tell speakers apart', guests: true }, ({ service }) =>
    describeDiarisers(service),
  ),
  jsonRoute(
    'POST /engines/diarisation/select',
    'Choose the engine that tells speakers apart',
    { engine_id: text },
    ({ service }, { engine_id }) => selectDiariser(service, engine_id),
  ),
];

/**
 * Checks an engine in one of three ways: the outside server is asked for an answer, a recogniser
 * is judged by whether it could listen, and any other id is taken as a speaking engine and tried
 * by having it speak.
 */
async function checkHealth({ service, params, signal }: Call): Promise<EngineHealthResult> {
  const id = params['id'] ?? '';
  const recogniser = RECOGNISERS.find((one) => one.id === id);
  // This comes before the recogniser branch, so the outside server is really contacted even if its
  // id is among the recognisers.
  if (id === OUTSIDE_ASR_ENGINE) {
    const { ok, latency_ms = 0, detail, status } = await service.transcriptionServer.test(signal);
    return { ok, latency_ms, message: ok ? 'The server answers.' : (detail ?? status) };
  }
  // Nothing is run here, so the latency is 0. The engine's own obstacle is told first, and a
  // missing model is mentioned only when there is no such obstacle.
  if (recogniser) {
    const reason =
      whyNotListening(service, recogniser) ??
      (listening(service).model ? undefined : 'No model that recognises speech is downloaded yet.');
    return { ok: reason === undefined, latency_ms: 0, message: reason ?? 'The engine is ready.' };
  }
  const { ok, duration_ms, message } = await testSpeaker(service, requireEngine(id), signal);
  return { ok, latency_ms: duration_ms, message };
}

/** An install as readers of engines know it, beside the list of model downloads. */
function describeInstall({ shelf, downloads }: Service, parcel: string): PackageInstallStatus {
  const job = downloads.find(parcel);
  const { complete, bytes } = shelf.presence(parcel);
  // Repair is offered when some bytes are on disk, the parcel is incomplete and no job is running,
  // so a download under way does not look broken. Progress is a fraction: 300 of 1,200 bytes give
  // 0.25. While the total is unknown or 0 it stays 0, which avoids a division by zero. The advice
  // appears only beside an error.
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

const packages = [
  route('GET /engines/sidecar/{id}/install/status', 'How the installation of an engine goes', ({ service, params }) =>
    describeInstall(service, packageIdOf(requireEngine(params['id'] ?? ''))),
  ),
  route('POST /engines/sidecar/{id}/install', 'Install an engine', ({ service, params }) => {
    const engine = requireEngine(params['id'] ?? '');
    // Engines that are not installed as a package are turned away before a parcel is looked up for
    // them.
    if (engine.installs !== 'package') throw new Refusal(409, 'This engine needs no installation');
    service.downloads.start(requireParcel(packageIdOf(engine)));
    return {};
  }),

  route(
    'GET /engines/audiocpp/runtime/install/status',
    'Whether the shared runtime is there',
    ({ service }): PackageInstallStatus => {
      // Readers of the runtime get the same description with one word changed: a failed job is
      // called "error" here, while the route for single engines leaves "failed" as it is.
      const { job, ...state } = describeInstall(service, AUDIOCPP_RUNTIME);
      return {
        ...state,
        supported: true,
        job: job && { ...job, state: job.state === 'failed' ? 'error' : job.state },
      };
    },
  ),
  route('POST /engines/audiocpp/runtime/install', 'Install the runtime that several engines share', ({ service }) => {
    service.downloads.start(requireParcel(AUDIOCPP_RUNTIME));
    return {};
  }),
];

/**
 * Turns a name from a request into known weights or refuses with 404, so the routes below work
 * with an entry of the catalogue and not with raw text.
 */
function requireQuant(quant: string) {
  const found = findQuant(quant);
  if (!found) throw new Refusal(404, `There are no weights "${quant}"`);
  return found;
}

const quants = [
  route(`GET /engines/${GGUF_ENGINE}/quants`, 'The sizes of the small weights', ({ service }): GgufQuantStatus => {
    // chooseQuant settles the choice and tells where it came from. Its source is shown as it is,
    // and "auto" also replaces the name in selection, while selected still names the weights that
    // were picked.
    const { recommended, selected, inUse, source } = chooseQuant(service);
    const jobs = QUANTS.map(({ id, quant }) => ({ quant, job: service.downloads.find(id) }));
    // One download is shown at a time. A running one goes first, otherwise the first in the order
    // of QUANTS that has a job, even a finished one. With no job at all, the empty object leaves
    // job undefined and the state becomes "idle".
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
  }),

  jsonRoute(
    `POST /engines/${GGUF_ENGINE}/quants/select`,
    'Choose the size of the weights',
    { quant: text },
    async ({ service }, { quant }) => {
      // A choice made by the environment variable has precedence, so a stored preference is
      // refused here.
      if (chooseQuant(service).source === 'env') throw new Refusal(409, `${QUANT_VARIABLE} decides the size`);
      // "auto" clears the stored choice by setting undefined. Any other name is looked up first,
      // and an unknown one is refused before preferences change.
      await service.preferences.change({ gguf_quant: quant === 'auto' ? undefined : requireQuant(quant).quant });
      return {};
    },
  ),

  jsonRoute(
    `POST /engines/${GGUF_ENGINE}/quants/download`,
    'Download weights',
    { quant: text },
    ({ service }, { quant }) => {
      // The name is resolved to the id of its parcel, the same id by which the status route finds
      // the job. Downloading does not select the weights.
      service.downloads.start(requireParcel(requireQuant(quant).id));
      return {};
    },
  ),

  route(`POST /engines/${GGUF_ENGINE}/selftest`, 'Speak a short sentence and tell how it went', ({ service, signal }) =>
    testSpeaker(service, requireEngine(GGUF_ENGINE), signal),
  ),

  ...(['GET', 'POST'] as const).map((method) =>
    route(
      `${method} /engines/${GGUF_ENGINE}/gpu-offer`,
      'A faster engine for a graphics processor: none here',
      (): GpuOffer => ({
        show: false,
        eligible: false,
        active: false,
      }),
    ),
  ),
];

export const engines = [...families, ...packages, ...quants];
