/*
 * Draws the voice part of a batch order: a foldable section with the saved voices and the presets,
 * then a switch for the background sound. No choice is kept here. What is shown comes from
 * useBatchOrder, and each change goes out through changeOrder, with all controls disabled while
 * the order is being sent.
 */
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { SearchableVoiceList } from '#page/components/voices/voice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { changeOrder, useBatchOrder } from './order.ts';
import { useBatchVoices } from './use-batch-voices.ts';

/** Who speaks in the films, and whether their own music and noise stay. */
export function OrderedVoice() {
  const { t } = useTranslation();
  const { voice, keepBackground, sending } = useBatchOrder();
  const { saved, presets } = useBatchVoices();
  // Spread into both lists, so they share one selected value and a choice in one replaces a choice
  // in the other. Preset ids carry the `preset:` prefix, which keeps them apart when the heading
  // looks the name up across both lists.
  const list = { value: voice, disabled: sending, onSelect: (id: string) => changeOrder({ voice: id }) };
  return (
    <section className="grid grid-cols-[minmax(0,1fr)]">
      <DisclosureSection
        title={t('batch.voice_kicker')}
        meta={<bdi>{[...saved, ...presets].find(({ id }) => id === voice)?.name}</bdi>}
        className="border-t-0"
      >
        <SearchableVoiceList label={t('batch.voice_kicker')} voices={saved} {...list} />
        <h4 className="px-2 pt-3 pb-1 text-xs text-muted-foreground">{t('batch.presets')}</h4>
        <ChoiceList label={t('batch.presets')} options={presets} {...list} />
      </DisclosureSection>
      <p className="text-xs text-muted-foreground">{t(voice ? 'batch.one_voice' : 'batch.own_voices')}</p>
      <label className="flex min-h-10 items-center gap-3">
        <span className="min-w-0 flex-1 font-medium">{t('batch.preserve_bg')}</span>
        <Switch
          aria-label={t('batch.preserve_bg')}
          checked={keepBackground}
          disabled={sending}
          onCheckedChange={(checked) => changeOrder({ keepBackground: checked })}
        />
      </label>
    </section>
  );
}
