/*
 * Draws the button and the popover for the pace, the length and the finer settings of the next
 * take. `VoiceControls` sums them up on the button, and `Overrides` edits them. Both read the
 * shared clone settings, and a change is written there at once, so the button follows while the
 * popover is open. The length is the exception: it is worked out from the stored values together
 * with the script's present text, and written back with that text.
 */
import {
  AudioLines,
  Focus,
  Gauge,
  Layers,
  Shuffle,
  SlidersHorizontal,
  Sparkles,
  Thermometer,
  Timer,
  type LucideIcon,
} from 'lucide-react';
import { useStore, type StoreApi } from 'zustand';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldError, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Popover, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import {
  cloneSettingsStore,
  DEFAULT_CLONE_SETTINGS,
  resetVoiceControls,
  setCloneSetting,
  useCloneSetting,
  useCloneSettings,
  voiceControlsChanged,
} from '#page/lib/clone-settings.ts';
import { parseLength } from '#page/lib/format/seconds.ts';
import { lengthFor, setLengthFor } from '#page/lib/takes/take-length.ts';
import { useTierSettingsForTakes } from '#page/lib/performance/performance-profile.ts';
import { ChangedDot } from './changed-dot.tsx';
import { ComposerPopover } from './composer-popover.tsx';
import { SliderField } from './slider-field.tsx';
import { figure } from '#page/lib/format/figure.ts';

interface SliderSpec {
  /**
   * Names the setting that a slider both reads and writes. The list holds number settings alone,
   * which is why `settings[spec.key]` can go straight to a slider.
   */
  key: 'cfg' | 'speed' | 'tShift' | 'posTemp' | 'classTemp' | 'layerPenalty';
  labelKey: PlainKey;
  icon: LucideIcon;
  min: number;
  max: number;
  /**
   * Also decides how many decimals `SliderField` shows: 0.05 gives two, 0.5 gives one.
   */
  step: number;
  suffix?: string;
}

/**
 * Kept apart from the finer sliders: it stands in the open part of the popover, and the button
 * borrows its suffix.
 */
const SPEED: SliderSpec = {
  key: 'speed',
  labelKey: 'clone.speed',
  icon: Gauge,
  min: 0.5,
  max: 2,
  step: 0.1,
  suffix: '×',
};

/** How the engine builds the sound. Few people need these. */
const FINE: readonly SliderSpec[] = [
  { key: 'cfg', labelKey: 'voiceControls.guidance', icon: Focus, min: 1, max: 4, step: 0.1 },
  { key: 'tShift', labelKey: 'voiceControls.timing', icon: Timer, min: 0, max: 1, step: 0.05 },
  { key: 'posTemp', labelKey: 'voiceControls.order', icon: Thermometer, min: 0, max: 10, step: 0.5 },
  { key: 'classTemp', labelKey: 'voiceControls.variation', icon: Shuffle, min: 0, max: 2, step: 0.1 },
  { key: 'layerPenalty', labelKey: 'voiceControls.balance', icon: Layers, min: 0, max: 10, step: 0.5 },
];

/** What holds the workspace's script. */
type ScriptStore = Omit<StoreApi<{ text: string }>, 'setState'>;

/** The length that the next take will have there, as it was typed. */
function useLength(script: ScriptStore): string {
  // A stored length counts for a particular text, so both halves are needed: the number with its
  // typed form, and the script. The selector returns a string, so typing in the script renders
  // this again just when the resulting length differs.
  const duration = useCloneSetting('duration');
  const durationText = useCloneSetting('durationText');
  return useStore(script, ({ text }) => lengthFor({ duration, durationText }, text));
}

/** How the next take is spoken: its pace and length, and how the engine builds the sound. */
export function VoiceControls({ script }: { script: ScriptStore }) {
  const { t } = useTranslation();
  const label = t('clone.production_overrides');
  // May be missing; the comparison for the dot below then has to do without it.
  const tier = useTierSettingsForTakes();
  const speed = useCloneSetting('speed');
  const duration = useLength(script);
  // It stays for all later takes and is heard in each, so the button tells it.
  const pace = speed !== DEFAULT_CLONE_SETTINGS.speed && `${figure(speed, 1)}${SPEED.suffix}`;
  // The dot stands for changes that the button doesn't already spell out. Speed is therefore set
  // back to its default in this copy, and the stored duration gives way to the one that holds for
  // the present script. Without a tier, the current `postprocess` serves as its own measure, so
  // that switch doesn't light the dot.
  const changed = useStore(cloneSettingsStore, (settings) =>
    voiceControlsChanged(
      { ...settings, speed: DEFAULT_CLONE_SETTINGS.speed, duration },
      tier ?? { postprocess: settings.postprocess },
    ),
  );
  // The pace belongs in the name too, because `aria-label` replaces the button's visible text for
  // screen readers: at a speed of 1.2 it ends in the pace, at the default it is the bare label.
  const name = pace ? `${label}: ${pace}` : label;
  return (
    <Popover>
      <PopoverTrigger
        render={
          <Button variant="ghost" size={pace ? 'lg' : 'icon-lg'} aria-label={name} title={name} className="relative" />
        }
      >
        <SlidersHorizontal />
        {pace && (
          <span dir="ltr" className="tabular-nums">
            {pace}
          </span>
        )}
        {changed && <ChangedDot />}
      </PopoverTrigger>
      <ComposerPopover
        title={label}
        onReset={() => resetVoiceControls(tier)}
        className="max-h-[min(40rem,var(--available-height))]"
      >
        <Overrides script={script} />
      </ComposerPopover>
    </Popover>
  );
}

function Overrides({ script }: { script: ScriptStore }) {
  const { t } = useTranslation();
  const settings = useCloneSettings();
  // Shown as typed, even when it can't be read, so that a half-typed length isn't taken from the
  // field. On input the script's text is read afresh from the store, which ties the length to the
  // words that stand there at that moment.
  const duration = useLength(script);
  // A blank field is no error: it leaves the length automatic, as the placeholder says. Two spaces
  // trim to nothing and pass; other text that `parseLength` turns into `null` is marked.
  const unreadable = duration.trim() !== '' && parseLength(duration) === null;
  return (
    <>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(9.375rem,1fr))] gap-4">
        <SliderRow spec={SPEED} value={settings.speed} />
        <Field invalid={unreadable}>
          <FieldLabel>{t('clone.duration_in_seconds')}</FieldLabel>
          <Input
            inputMode="decimal"
            value={duration}
            placeholder={t('clone.auto')}
            onValueChange={(seconds) => setLengthFor(script.getState().text, seconds)}
          />
          {unreadable && <FieldError match>{t('clone.duration_unreadable')}</FieldError>}
        </Field>
      </div>
      <p className="text-xs text-muted-foreground">{t('voiceControls.basics')}</p>
      <SwitchRow
        label={t('voiceControls.denoise')}
        icon={AudioLines}
        checked={settings.denoise}
        onChange={(on) => setCloneSetting('denoise', on)}
      />
      <SwitchRow
        label={t('voiceControls.polish')}
        icon={Sparkles}
        checked={settings.postprocess}
        onChange={(on) => setCloneSetting('postprocess', on)}
      />
      <Disclosure label={t('voiceControls.advanced')}>
        <div className="grid gap-4 pt-2">
          <p className="text-xs text-muted-foreground">{t('voiceControls.hint')}</p>
          <div className="grid items-end gap-x-4 gap-y-3 sm:grid-cols-2">
            {FINE.map((spec) => (
              <SliderRow key={spec.key} spec={spec} value={settings[spec.key]} />
            ))}
          </div>
        </div>
      </Disclosure>
    </>
  );
}

/**
 * Takes `key` and `labelKey` out of the spec; the rest, from icon to suffix, goes to the slider as
 * it is.
 */
function SliderRow({ spec: { key, labelKey, ...range }, value }: { spec: SliderSpec; value: number }) {
  const { t } = useTranslation();
  return <SliderField {...range} label={t(labelKey)} value={value} onChange={(next) => setCloneSetting(key, next)} />;
}
