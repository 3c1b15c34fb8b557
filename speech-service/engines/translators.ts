/*
 * Keeps the fixed list of translation engines and works out, on each request, which one is in use
 * and whether it can run. Readiness is not stored: stateOf asks for keys, the language model and
 * the local gap anew, and both the listing and the refusals build on it. Only the chosen id lives
 * in the preferences, where selectTranslator writes it and activeTranslator reads it. Ids are
 * looked up through findTranslator, which swaps engines that never run for Apertium.
 */
import { notInVersionReason } from '#shared/utils/engine-reasons.ts';
import type { EngineSelectionResult, TranslationEngine, TranslationEngineList } from '#shared/wire/engines.ts';
import { TRANSLATION_PROVIDERS, type ProviderId } from '#shared/wire/translation-providers.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { phrase, say, sayIn, sayPhrase } from '../texts.ts';
import { howToGetLanguages, translationGap, translationReach } from '../translation/translate-lines.ts';

/** Comes with the system, and translates on this computer. */
export const APERTIUM = 'apertium';

interface Translator extends Pick<TranslationEngine, 'id' | 'display_name' | 'category'> {
  /** It is known, and nothing here runs it. */
  never?: true;
  /** The settings without which a service does not answer. */
  keys?: readonly string[];
}

function online(provider: ProviderId): Translator {
  const { id, name, settings } = TRANSLATION_PROVIDERS.find((one) => one.id === provider)!;
  // Only settings marked as needed count, so an optional one left empty does not keep a service
  // from being ready.
  const keys = settings.filter(({ needed }) => needed).map(({ env }) => env);
  return { id, display_name: name, category: 'online', keys };
}

/**
 * The first entry must stay Apertium: findTranslator hands it out by position in place of engines
 * marked never.
 */
const TRANSLATORS: readonly Translator[] = [
  { id: APERTIUM, display_name: 'Apertium', category: 'offline' },
  { id: 'nllb', display_name: 'NLLB', category: 'offline', never: true },
  { id: 'argos', display_name: 'Argos', category: 'offline', never: true },
  online('google'),
  online('deepl'),
  online('microsoft'),
  { id: 'openai', display_name: phrase('Language model'), category: 'llm' },
];

type State = Pick<TranslationEngine, 'installed' | 'ready' | 'configured' | 'configured_via' | 'availability_reason'>;

function stateOf({ environment, languageModels }: Service, { never, keys, category }: Translator): State {
  if (category === 'offline') {
    const reason = never ? notInVersionReason : translationGap();
    return { installed: !reason, ready: !reason, availability_reason: reason };
  }
  // Without a keys list the result is undefined, not true, so an online entry that lacks one
  // counts as not configured; an empty list counts as configured.
  const configured = category === 'llm' ? languageModels.ready : keys?.every((key) => environment.get(key)) === true;
  const reason = category === 'llm' ? say('Connect a language model first') : say('Add its key first');
  return {
    installed: true,
    ready: configured,
    configured,
    configured_via: !configured
      ? undefined
      : category === 'llm'
        ? languageModels.active?.display_name
        : say('Your key'),
    availability_reason: configured ? undefined : reason,
  };
}

/**
 * The one that was chosen. Until somebody chooses, the first of this machine that works: lines go to an online service
 * only where it was asked for.
 */
export function activeTranslator(service: Service): string | undefined {
  const chosen = service.preferences.choices.translator;
  // A choice holds even while its engine is not ready, and an unknown id gives undefined instead
  // of falling back. An earlier choice of nllb comes out as apertium.
  if (chosen) return findTranslator(chosen)?.id;
  return translationGap() ? undefined : APERTIUM;
}

/** Whether the one in use is a program of this computer. */
export const translatesHere = (service: Service): boolean =>
  findTranslator(activeTranslator(service) ?? APERTIUM)?.category === 'offline';

export async function describeTranslators(service: Service, signal: AbortSignal): Promise<TranslationEngineList> {
  const reach = await translationReach(signal);
  return {
    active: activeTranslator(service) ?? null,
    sandboxed: false,
    engines: TRANSLATORS.map((translator): TranslationEngine => {
      // Takes out the two fields that steer this module, so that they do not go out with the
      // facts.
      const { never: _, keys: __, ...facts } = sayIn(translator, 'display_name');
      const state = stateOf(service, translator);
      if (translator.id !== APERTIUM || !state.ready) return { ...facts, ...state };
      // Apertium with an empty reach can translate nothing, so it is shown as not ready, with
      // advice on getting languages.
      const ready = Object.keys(reach).length > 0;
      return { ...facts, ...state, ready, reach, availability_reason: ready ? undefined : howToGetLanguages() };
    }),
  };
}

/** Projects and earlier choices name some that never run: the one of this computer does their work. */
function findTranslator(id: string) {
  const translator = TRANSLATORS.find((one) => one.id === id);
  return translator?.never ? TRANSLATORS[0] : translator;
}

/** Refuses an engine that can't translate now. */
export function requireReadyTranslator(service: Service, id: string): Translator {
  const translator = findTranslator(id);
  if (!translator) throw new Refusal(404, say('There is no translation engine “{{id}}”', { id }));
  const { ready, availability_reason = '' } = stateOf(service, translator);
  if (ready) return translator;
  const [name, reason] = [sayPhrase(translator.display_name), sayPhrase(availability_reason)];
  // The advice follows the kind of engine: keys mark the online ones, and the local one falls
  // through to its own reason.
  throw new Refusal(
    409,
    translator.keys
      ? say('{{name}} cannot translate yet. Add its key under Settings → Credentials', { name })
      : translator.category === 'llm'
        ? say('{{name}} cannot translate yet. Connect one under Settings → Models', { name })
        : say('{{name}} cannot translate yet. {{reason}}', { name, reason }),
  );
}

export async function selectTranslator(service: Service, id: string): Promise<EngineSelectionResult> {
  // Has to come before the readiness check. There nllb would turn into Apertium and could pass,
  // and the preferences would then store an engine that never runs.
  if (TRANSLATORS.some((one) => one.id === id && one.never)) throw new Refusal(409, sayPhrase(notInVersionReason));
  const translator = requireReadyTranslator(service, id);
  await service.preferences.change({ translator: id });
  return { active: id, routing_status: translator.category === 'offline' ? 'cpu' : 'unknown' };
}
