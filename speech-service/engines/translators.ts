import { NLLB } from '#shared/utils/models-and-engines.ts';
import type { EngineSelectionResult, TranslationEngine, TranslationEngineList } from '#shared/wire/engines.ts';
import { findModel } from '../models/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { translationGap, translationReach } from '../translation/translate-lines.ts';
import { packageOf, requireParcel } from './packages.ts';

interface Translator extends Pick<TranslationEngine, 'id' | 'display_name' | 'category' | 'pip_package'> {
  model?: string;
  /** The settings without which a service does not answer. */
  keys?: readonly string[];
}

const TRANSLATORS: readonly Translator[] = [
  { id: 'nllb', display_name: 'NLLB', category: 'offline', model: NLLB },
  { id: 'argos', display_name: 'Argos', category: 'offline', pip_package: 'argostranslate' },
  { id: 'google', display_name: 'Google Cloud', category: 'online', keys: ['GOOGLE_TRANSLATE_API_KEY'] },
  { id: 'deepl', display_name: 'DeepL', category: 'online', keys: ['DEEPL_API_KEY'] },
  {
    id: 'microsoft',
    display_name: 'Microsoft Azure',
    category: 'online',
    keys: ['MICROSOFT_API_KEY', 'MICROSOFT_REGION'],
  },
  { id: 'openai', display_name: 'Language model', category: 'llm' },
];

type State = Pick<TranslationEngine, 'installed' | 'ready' | 'configured' | 'configured_via' | 'availability_reason'>;

function stateOf(
  { environment, languageModels, shelf }: Service,
  { id, model, pip_package, keys, category }: Translator,
): State {
  if (category === 'offline') {
    const installed = !pip_package || shelf.has(packageOf(id));
    const reason = !installed
      ? 'Install it first'
      : model && !shelf.has(model)
        ? 'Its model is not downloaded yet'
        : translationGap();
    return { installed, ready: !reason, availability_reason: reason };
  }
  const configured = category === 'llm' ? languageModels.ready : keys?.every((key) => environment.get(key)) === true;
  const reason = category === 'llm' ? 'Connect a language model first' : 'Add its key first';
  return {
    installed: true,
    ready: configured,
    configured,
    configured_via: !configured ? undefined : category === 'llm' ? languageModels.active?.display_name : 'Your key',
    availability_reason: configured ? undefined : reason,
  };
}

/**
 * The one that was chosen. Until somebody chooses, the first of this machine that works: lines go to an online service
 * only where it was asked for.
 */
export function activeTranslator(service: Service): string | undefined {
  const usable = TRANSLATORS.find((one) => one.category === 'offline' && stateOf(service, one).ready);
  return service.preferences.choices.translator ?? usable?.id;
}

/** Whether the one in use is a program of this computer. */
export const translatesHere = (service: Service): boolean =>
  requireTranslator(activeTranslator(service) ?? 'argos').category === 'offline';

export async function describeTranslators(service: Service, signal: AbortSignal): Promise<TranslationEngineList> {
  const reach = await translationReach(signal);
  return {
    active: activeTranslator(service) ?? null,
    sandboxed: false,
    engines: TRANSLATORS.map((translator): TranslationEngine => {
      const { model: _, keys: __, ...facts } = translator;
      const state = stateOf(service, translator);
      return { ...facts, ...state, reach: facts.category === 'offline' && state.ready ? reach : undefined };
    }),
  };
}

function requireTranslator(id: string) {
  const translator = TRANSLATORS.find((one) => one.id === id);
  if (!translator) throw new Refusal(404, `There is no translation engine "${id}"`);
  return translator;
}

/** Whether the one in use still has to be installed. */
export const lacksTranslator = (service: Service): boolean =>
  !stateOf(service, requireTranslator(activeTranslator(service) ?? 'argos')).installed;

/** Answers once the package is there: its caller shows no more than that it is being installed. */
export async function installTranslator(service: Service, id: string, signal: AbortSignal) {
  if (!requireTranslator(id).pip_package) throw new Refusal(409, 'This engine needs no installation');
  const before = TRANSLATORS.find((one) => one.id === activeTranslator(service));
  await service.downloads.fetch(requireParcel(packageOf(id)), signal);
  const served = before !== undefined && stateOf(service, before).ready;
  if (!served && stateOf(service, requireTranslator(id)).ready) await service.preferences.change({ translator: id });
}

/** Refuses an engine that can't translate now. */
export function requireReadyTranslator(service: Service, id: string): Translator {
  const translator = requireTranslator(id);
  const model = translator.model && findModel(translator.model);
  if (model) service.terms.require(model);
  const { ready, availability_reason } = stateOf(service, translator);
  if (!ready)
    throw new Refusal(
      409,
      `${translator.display_name} cannot translate yet. ${availability_reason}, under Settings → ${translator.keys ? 'Credentials' : 'Models'}`,
    );
  return translator;
}

export async function selectTranslator(service: Service, id: string): Promise<EngineSelectionResult> {
  const translator = requireReadyTranslator(service, id);
  await service.preferences.change({ translator: id });
  return { active: id, routing_status: translator.category === 'offline' ? 'cpu' : 'unknown' };
}
