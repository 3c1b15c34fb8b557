/*
 * Tells the user what the last translation left undone and what keeps an engine from translating.
 * `TranslationNotes` reads its flags from the dub session, while `EngineTroubles` goes by its
 * props: the chosen engine and the state of the language packs. The conditions are checked one by
 * one, so several notices can stand together.
 */
import { joinFacts, joinList, joinWay } from '#page/i18n/joined.ts';
import type { ReactNode } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { translationEngineReady } from '#page/lib/engines/translation-engines.ts';
import { languageTagName } from '#page/lib/languages/language-variants.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';
import type { LanguagePacks } from '../page/work/language-packs.ts';

const LANGUAGE_MODELS = '/settings/models/llm';

/**
 * An `output` is a live status region, so screen readers can announce the note without the focus
 * moving. The link is added only where the settings page for language models exists.
 */
function ModelNote({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  return (
    <output className="block text-xs text-warning-foreground">
      {children}{' '}
      {hasPage(LANGUAGE_MODELS) && (
        <PageLink to={LANGUAGE_MODELS} className="rounded-sm text-primary-ink hover:underline">
          {t('engineSidebar.llm')}
        </PageLink>
      )}
    </output>
  );
}

/** What the last translation could not do as it was asked. */
export function TranslationNotes() {
  const { t, i18n } = useTranslation();
  // `dialectUsed` counts only while `dialectIgnored` is set: with a tag the note names the variant
  // used instead, without one it says that the dialect wasn't applied.
  const last = useDubFields('translationFallback', 'dialectIgnored', 'dialectUsed');
  return (
    <>
      {last.translationFallback && <ModelNote>{t('dub_workflow.cinematic_no_llm')}</ModelNote>}
      {last.dialectIgnored && (
        <ModelNote>
          {last.dialectUsed
            ? t('dub_workflow.dialect_used', { variant: languageTagName(last.dialectUsed, i18n.language) })
            : t('dub_workflow.dialect_not_applied')}
        </ModelNote>
      )}
    </>
  );
}

/** Why the chosen engine can't translate yet. */
export function EngineTroubles({ provider, argos }: { provider: TranslationEngine; argos: LanguagePacks }) {
  // Only the first two troubles come with a button, to retry or to install. An engine that isn't
  // ready shows the reason it gives, or a general text if that reason is empty.
  const { t } = useTranslation();
  const { error, missing, installing, retry, install } = argos;
  // All missing pairs are joined into one text, each as a way from source to target, so a single
  // message and a single button stand for the whole list. The button is disabled while an
  // installation runs.
  const pairs = joinList(missing.map((pair) => joinWay([pair.source_lang, pair.target_lang])));
  return (
    <>
      {error && <PipelineFailure fallback={error} action={<RetryButton onClick={retry} />} />}
      {missing.length > 0 && (
        <PipelineFailure
          fallback={joinFacts([t('modelMaintenance.install'), provider.display_name, pairs])}
          action={
            <Button size="xs" variant="outline" disabled={installing} onClick={install}>
              {installing && <Spinner />}
              {t(installing ? 'common.loading' : 'modelMaintenance.install')}
            </Button>
          }
        />
      )}
      {!translationEngineReady(provider) && (
        <PipelineFailure fallback={provider.availability_reason || t('modelSettings.unavailable')} />
      )}
    </>
  );
}
