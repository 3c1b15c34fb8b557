/*
 * Draws the second step of the dub's sidebar: the target languages, the choice of translator with
 * its settings, notes, and a line at the foot for the engine. The panel keeps the packs and the
 * reach for itself and hands the remaining props on to the translator unchanged. While an agent is
 * available, the reach no longer narrows the languages. The foot is a notice of a missing part, a
 * link to the models page or plain text, depending on the provider, the engines query and whether
 * that page exists.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { translationEngineReady, useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import type { LanguagePacks } from '../page/work/language-packs.ts';
import { MissingPart } from '../sidebar/missing-part.tsx';
import { DubStepHeading } from '../sidebar/step-heading.tsx';
import { TargetLanguages } from './target-languages.tsx';
import { EngineTroubles, TranslationNotes } from './translation-notices.tsx';
import { Translator, type TranslatorProps } from './translator.tsx';

const MODELS = '/settings/models/translation';

interface DubTranslationPanelProps extends TranslatorProps {
  argos: LanguagePacks;
  /** Codes of the languages into which the engine can translate; undefined restricts nothing. */
  reach?: readonly string[] | undefined;
}

/** What the dub is translated into, by whom and how. */
export function DubTranslationPanel({ argos, reach, ...translator }: DubTranslationPanelProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const { locked, provider } = translator;
  const name = provider?.display_name ?? t('engineSidebar.translation');
  // Until the engines have been listed, a provider that is absent or not ready proves nothing, so
  // the notice of a missing part waits for this.
  const { isSuccess: listed } = useTranslationEngines();
  // An offline engine must also be ready; one of another category is usable as soon as there is a
  // provider. Without a provider this is undefined, which counts as not usable.
  const usable = provider && (provider.category !== 'offline' || translationEngineReady(provider));
  const engine = provider ? joinFacts([name, t(`modelMaintenance.${provider.category}`)]) : name;
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <DubStepHeading step={2} title={t('dub.target_language')} />
      <TargetLanguages locked={locked} engine={name} reach={translator.agentAvailable ? undefined : reach} />
      <Translator {...translator} />
      <TranslationNotes />
      {listed && !usable ? (
        <MissingPart name={name} page={MODELS} />
      ) : hasPage(MODELS) ? (
        <PageLink
          to={MODELS}
          className="w-fit max-w-full truncate rounded-sm text-xs text-muted-foreground hover:text-foreground hover:underline"
        >
          {engine}
        </PageLink>
      ) : (
        <span className="truncate text-xs text-muted-foreground">{engine}</span>
      )}
      {/* Where it is known what the engine reaches, the rest can't be installed. */}
      {provider && <EngineTroubles provider={provider} argos={reach ? { ...argos, missing: [] } : argos} />}
    </section>
  );
}
