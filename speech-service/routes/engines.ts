/*
 * Gathers four groups of routes into one list: engines and their health, translators and language
 * pairs, engine packages, and the gguf runtime. The first two ask the service and change its
 * choices. The last two answer mostly with fixed values or a refusal, so that callers get a
 * complete answer of the expected form. Language pairs are worked out in one place, for both the
 * question of what is there and the request to install.
 */
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { notInVersionReason } from '#shared/utils/engine-reasons.ts';
import type { EngineHealthResult, PackageInstallStatus } from '#shared/wire/engines.ts';
import type { LanguagePair } from '#shared/wire/dubbing.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import * as packageRoutes from '#shared/wire/routes/engine-packages.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import * as ggufRoutes from '#shared/wire/routes/gguf-engine.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';
import { sourceLanguageOf } from '../dubbing/transcribe.ts';
import { describeEngines, lacksModel, whyNotListening } from '../engines/availability.ts';
import { requireEngine } from '../engines/catalogue.ts';
import { describeDiarisers, selectDiariser } from '../engines/diarisers.ts';
import { RECOGNISERS } from '../engines/recognisers.ts';
import { selectEngine } from '../engines/select.ts';
import { testSpeaker } from '../studio/self-test.ts';
import { describeTranslators, selectTranslator } from '../engines/translators.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { say, sayList, sayPhrase } from '../texts.ts';
import { howToGetLanguages, knownWays, sayLanguage } from '../translation/translate-lines.ts';

/**
 * Tests an engine in the way its kind allows: the outside server is called, a recogniser is only
 * checked for obstacles, and any other id must be a speaking engine, which is put to a trial. The
 * outside engine is tested for first, so its id gets a real call even if it is also among the
 * recognisers.
 */
async function checkHealth(service: Service, id: string, signal: AbortSignal): Promise<EngineHealthResult> {
  const recogniser = RECOGNISERS.find((one) => one.id === id);
  if (id === OUTSIDE_ASR_ENGINE) {
    const { ok, latency_ms = 0, detail, status } = await service.transcriptionServer.test(signal);
    // A failed test shows the detail if there is one and the bare status otherwise. A latency that
    // was not measured is given as 0.
    return { ok, latency_ms, message: ok ? say('The server answers.') : (detail ?? status) };
  }
  if (recogniser) {
    // The first obstacle found is the one reported, and the model is looked for only when nothing
    // else stands in the way. Nothing is run, which is why the latency is 0.
    const reason = whyNotListening(service, recogniser) ?? lacksModel(service, id);
    return {
      ok: reason === undefined,
      latency_ms: 0,
      message: reason ? sayPhrase(reason) : say('The engine is ready.'),
    };
  }
  const { ok, duration_ms, message } = await testSpeaker(service, requireEngine(id), signal);
  return { ok, latency_ms: duration_ms, message };
}

const families = serve(engineRoutes, {
  list: ({ service }) => describeEngines(service),
  // The same description as list, cut down to the speaking engines.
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
  const source = source_lang ? codeOfNamed(source_lang) : dub && sourceLanguageOf(dub);
  // The known ways are fetched once for all targets, and not at all without a source. In that case
  // each target counts as installed and its source_lang is an empty string.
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

  // Installs nothing itself. With no pair missing it answers with an empty object; otherwise a
  // single refusal names all the missing pairs, two of them as "A → B" and "C → D", followed by
  // how to get them.
  installPacks: async (call, wish) => {
    const missing = (await pairsOf(call, wish)).filter(({ installed }) => !installed);
    if (missing.length === 0) return {};
    const names = missing.map(({ source_lang: from, target_lang: to }) => `${sayLanguage(from)} → ${sayLanguage(to)}`);
    throw new Refusal(409, `${sayList(names)}: ${howToGetLanguages()}`);
  },

  install: () => {
    throw new Refusal(409, say('Nothing here has to be installed for translating'));
  },

  select: ({ service }, { engine_id }) => selectTranslator(service, engine_id),
});

/** No engine here has a package of its own, and there is no build of the shared runtime. */
const ABSENT: PackageInstallStatus = { installed: false, supported: false };
/**
 * As it never returns, it fits as the handler of any route, whatever answer that route declares.
 */
const refuse = (): never => {
  throw new Refusal(409, sayPhrase(notInVersionReason));
};

const packages = serve(packageRoutes, {
  // An engine marked never is reported as absent and unsupported. The others count as installed,
  // since they need no package.
  status: ({ params }) => (requireEngine(params.id).never ? ABSENT : { installed: true }),
  install: refuse,
  runtimeStatus: () => ABSENT,
  installRuntime: refuse,
});

/**
 * Asking and answering give this same object, so an answer to the offer changes nothing.
 */
const NO_OFFER = { show: false, eligible: false, active: false };

/**
 * The answer to quants is fixed and measures nothing about the machine. Its empty options, null
 * in_use and missing runtime agree with each other, and the actions beside it are refused.
 */
const gguf = serve(ggufRoutes, {
  quants: () => ({
    options: [],
    recommended: '',
    selected: '',
    selection: 'auto',
    selection_source: 'auto',
    hardware: { backend: 'cpu', gpu_name: null, device: 'cpu' },
    in_use: null,
    runtime: { ready: false, problem: 'missing' },
  }),
  selectQuant: refuse,
  downloadQuant: refuse,
  // Reports the reason as a failed test instead of throwing, unlike the two actions above.
  selfTest: () => ({ ok: false, message: sayPhrase(notInVersionReason) }),
  gpuOffer: () => NO_OFFER,
  answerGpuOffer: () => NO_OFFER,
});

/**
 * A group of routes reaches the outside only by being spread into this list.
 */
export const engines = [...families, ...translators, ...packages, ...gguf];
