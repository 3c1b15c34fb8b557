/*
 * Lets the user choose the target languages of the next order and shows which translation engine
 * will serve them. The chosen names live in the batch order, while the translator's state is
 * handed in by the parent. A known engine that isn't ready brings up a failure notice, with a link
 * to the model settings if that page exists.
 */
import { languageEntry, languageLabel } from '#page/lib/languages/name-languages.ts';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { useTtsLanguages } from '#page/components/languages/engine-language-picker.tsx';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Chip } from '#page/components/ui/chip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { TRANSLATION_TARGET_LABELS } from '#page/lib/languages/language-codes.ts';
import { translationReach } from '#page/lib/engines/translation-engines.ts';
import { languageSupported } from '#page/lib/languages/language-support.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { useActiveTranslator } from './use-active-translator.ts';
import { changeOrder, useBatchOrder } from './order.ts';

/**
 * Used both to ask whether the page exists and as the target of the link, so the two can't drift
 * apart.
 */
const MODELS = '/settings/models/translation';

/** What the films are dubbed into, and who translates them. */
export function OrderedLanguages({ translator }: { translator: ReturnType<typeof useActiveTranslator> }) {
  const { t, i18n } = useTranslation();
  const { hasPage } = usePages();
  const { languages, sending } = useBatchOrder();
  // Three cases follow from these. Until the translator is known, the engine row shows its name or
  // a loading text. Once it is known and there is no engine, the row disappears. Known but not
  // ready shows the notice, with the engine's own reason where it gives one.
  const { engine, isKnown, isReady } = translator;
  const speech = useTtsLanguages();
  const reach = translationReach(engine);
  // A language must be within reach of both the speech engine and the translator, since a dub
  // needs the two. The picker still gets the full list as its options and this one beside it as
  // the supported part. Languages already chosen aren't dropped here when the engine changes.
  const possible = TRANSLATION_TARGET_LABELS.filter(
    (language) => languageSupported(language, speech.names) && languageSupported(language, reach),
  );
  // A language chosen twice is ignored, which also keeps the names usable as keys in the list
  // below. New ones go to the end, so the picker shows the latest choice, and "Spanish" once the
  // list has been emptied.
  const add = (language: string) => {
    if (!languages.includes(language)) changeOrder({ languages: [...languages, language] });
  };
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2 [&_[data-picker]]:w-full">
      <h3>{t('batch.target_languages')}</h3>
      <LanguagePicker
        ariaLabel={t('batch.target_languages')}
        recentsScope="tts"
        supportedOptions={possible}
        capabilityState={speech.state}
        value={languages.at(-1) ?? 'Spanish'}
        options={TRANSLATION_TARGET_LABELS}
        disabled={sending}
        onValueChange={add}
      />
      {languages.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {languages.map((language) => (
            <li key={language} className="max-w-full">
              <Chip
                className="max-w-full"
                removeLabel={t('common.named', {
                  action: t('batch.delete'),
                  name: languageLabel(language, i18n.language),
                })}
                disabled={sending}
                onRemove={() => changeOrder({ languages: languages.filter((other) => other !== language) })}
              >
                {languageEntry(language, i18n.language)}
              </Chip>
            </li>
          ))}
        </ul>
      )}
      {(engine || !isKnown) && (
        <p className="flex justify-between gap-2 text-xs">
          <span className="text-muted-foreground">{t('dub.engine_label')}</span>
          <span className="truncate">{engine?.display_name ?? t('common.loading')}</span>
        </p>
      )}
      {isKnown && !isReady && (
        <PipelineFailure
          fallback={
            engine?.availability_reason || `${t('engineSidebar.translation')} · ${t('modelSettings.unavailable')}`
          }
          action={
            hasPage(MODELS) && (
              <Button variant="outline" size="sm" render={<PageLink to={MODELS} />}>
                {t('modelSettings.change')}
              </Button>
            )
          }
        />
      )}
    </section>
  );
}
