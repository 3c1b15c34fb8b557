/*
 * Offers the choice of how speech is fitted to the film's time and how voices are matched. Both
 * choices and the speed limits come from the dub session and are written back through its setters,
 * so this section holds no state. The chosen strategy also decides what else is shown: a note for
 * the two that retime, and the two limit sliders for smart_fit alone.
 */
import { isolate } from '#page/lib/format/isolate.ts';
import type { TimingStrategy } from '#shared/wire/dubbing.ts';
import { Clock } from 'lucide-react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { setDubFitOptions, setDubProduction } from '#page/lib/dubbing/session-settings.ts';
import { ChoiceBar } from './choice-bar.tsx';
import { LabelledSlider } from './labelled-slider.tsx';
import { figure } from '#page/lib/format/figure.ts';

/**
 * The order here is the order of the buttons. The satisfies clause makes a strategy without a
 * label, or a label without a strategy, a type error.
 */
const STRATEGIES = {
  concise: 'dub.timing_concise',
  smart_fit: 'dub.timing_smart_fit',
  stretch_video: 'dub.timing_stretch_video',
  strict_slot: 'dub.timing_lip_sync',
} as const satisfies Record<TimingStrategy, string>;

/**
 * Works like the table above: a new kind of voice match has to get its label here before the code
 * compiles.
 */
const MATCHES = {
  per_line: 'dub.voice_match_per_line',
  consistent: 'dub.voice_match_consistent',
} as const satisfies Record<DubSession['voiceMatch'], string>;

/** How fast and how slow speech may become. A limit that is left alone is the backend's to choose. */
const LIMITS = [
  { key: 'audio_rate_cap', label: 'dub.fit_max_speed', min: 1, max: 2, usual: 1.5 },
  { key: 'min_audio_rate', label: 'dub.fit_min_speed', min: 0.5, max: 1, usual: 0.85 },
] as const;

/**
 * Object.entries gives its keys as plain strings, so the cast brings back the narrow type that the
 * setters need. It is true only for tables whose keys are exactly those of the type, which
 * satisfies ensures for both tables above.
 */
const entriesOf = <Value extends string, Label>(labels: Record<Value, Label>) =>
  Object.entries(labels) as [Value, Label][];

const Note = ({ children }: { children: string }) => <p className="text-xs text-muted-foreground">{children}</p>;

/** How the dub's speech and the film's time are made to meet. */
export function TimingSection() {
  const { t } = useTranslation();
  const locked = useDubLocked();
  // A session without a strategy shows strict_slot as selected. Nothing is stored until the user
  // picks one.
  const strategy = useDub(({ timingStrategy }) => timingStrategy ?? 'strict_slot');
  const match = useDub(({ voiceMatch }) => voiceMatch ?? 'per_line');
  // May be missing as a whole, or lack single limits. The ranges meet at 1: the lowest rate goes
  // from 0.5 to 1 and the highest from 1 to 2, so no setting of the sliders puts the lowest above
  // the highest.
  const limits = useDub(({ fitOptions }) => fitOptions);
  // Decides on the note about retiming only; the sliders below ask for smart_fit itself.
  const retimes = strategy === 'smart_fit' || strategy === 'stretch_video';
  return (
    <DisclosureSection
      icon={<Clock aria-hidden />}
      title={t('dub.timing_label')}
      meta={
        <span aria-hidden className="in-open:hidden">
          {t(STRATEGIES[strategy])}
        </span>
      }
    >
      <div className="grid gap-3">
        <RadioBar
          variant="segmented"
          aria-label={t('dub.timing_label')}
          className="h-auto w-full flex-wrap"
          disabled={locked}
          value={strategy}
          onValueChange={(timingStrategy) => setDubProduction({ timingStrategy })}
        >
          {entriesOf(STRATEGIES).map(([value, label]) => (
            <RadioBarItem key={value} value={value} className="h-6.5 min-w-fit flex-auto px-1.5">
              {t(label)}
            </RadioBarItem>
          ))}
        </RadioBar>
        {retimes && <Note>{t('exportModal.retime_note')}</Note>}
        {strategy === 'smart_fit' && (
          <>
            <Note>{t('dub.fit_speed_hint')}</Note>
            {LIMITS.map(({ key, label, min, max, usual }) => {
              // An unset limit stands at its usual value, 1.5 for audio_rate_cap, without being
              // stored.
              const value = limits?.[key] ?? usual;
              // Sliding back to the usual value hands on undefined, which makes the limit unset
              // again: 1.55 is passed as it is, while 1.5 is passed as undefined. A limit that was
              // deliberately put at the usual value therefore can't be told from an untouched one.
              return (
                <LabelledSlider
                  key={key}
                  label={t(label)}
                  value={value}
                  shown={isolate(`${figure(value, 2)}×`)}
                  min={min}
                  max={max}
                  step={0.05}
                  disabled={locked}
                  onChange={(next) => setDubFitOptions({ [key]: next === usual ? undefined : next })}
                />
              );
            })}
          </>
        )}
        <ChoiceBar
          label={t('dub.voice_match')}
          value={match}
          choices={entriesOf(MATCHES).map(([value, label]) => ({ value, label: t(label) }))}
          disabled={locked}
          onChange={(voiceMatch) => setDubProduction({ voiceMatch })}
        />
        <Note>{t('dub.voice_match_title')}</Note>
      </div>
    </DisclosureSection>
  );
}
