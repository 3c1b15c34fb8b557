/*
 * Draws the button and the panel for the precision of the sound, the number of sampling steps and
 * the mastering of the next takes. A choice goes straight to the shared clone settings and comes
 * back through their hooks, so the button and the panel agree without a copy of their own. The
 * engine in use decides whether steps are offered and whether a size can be told. While disabled,
 * the panel still opens, but its controls don't take changes.
 */
import { AudioWaveform, Check, ChevronDown } from 'lucide-react';
import { useId, useRef, type KeyboardEvent } from 'react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Popover, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { resetAudioQuality, setCloneSetting, useCloneSetting, type CloneSettings } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { tierSettingsForTakes } from '#page/lib/performance/performance-profile.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { restoreBestQuality } from '../generation/quality-offer.ts';
import {
  belowBestQuality,
  bestSamplingSteps,
  effectiveSamplingSteps,
  samplingStepRange,
} from '../generation/sampling-steps.ts';
import { ComposerPopover } from './composer-popover.tsx';
import { SliderField } from './slider-field.tsx';
import { figure } from '#page/lib/format/figure.ts';

type Bits = CloneSettings['wavBits'];
/**
 * The order counts twice: the buttons are drawn in it, and the arrow keys move by index in it.
 */
const PRECISIONS: readonly Bits[] = [16, 24, 32];

interface QualityControlsProps {
  /** A take is being made: the choices can be read but not changed. */
  disabled?: boolean;
  size?: ButtonProps['size'];
}

/** How exact, how refined and how even the next takes sound. */
export function QualityControls({ disabled = false, size = 'lg' }: QualityControlsProps) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  const wavBits = useCloneSetting('wavBits');
  const steps = useCloneSetting('steps');
  // Mastering has no setting of its own. It is on when the effect preset is 'broadcast', so every
  // other preset reads as off, and switching it off writes 'raw'.
  const mastered = useCloneSetting('effectPreset') === 'broadcast';
  const faster = belowBestQuality(steps, activeTts?.id);
  const name = t(`cloneQuality.preset${wavBits}`);
  // Spells out in full what the button shows only in part: the name is hidden in a narrow
  // composer, and the dot for mastering is hidden from screen readers.
  const label = `${t('cloneQuality.title')}: ${name}${faster ? ` · ${t('cloneQuality.faster')}` : ''}`;
  return (
    <Popover>
      <PopoverTrigger render={<Button variant="ghost" size={size} aria-label={label} />}>
        <AudioWaveform aria-hidden />
        <span className={cn('hidden', faster ? '@min-[42rem]/composer:inline' : '@min-[33.75rem]/composer:inline')}>
          {name}
        </span>
        {faster && <Badge variant="secondary">{t('cloneQuality.faster')}</Badge>}
        {mastered && <span aria-hidden className="size-1.5 rounded-full bg-icon-muted" />}
        <ChevronDown aria-hidden className="size-3.5 text-icon-muted" />
      </PopoverTrigger>
      <ComposerPopover
        title={t('cloneQuality.title')}
        caption={t('cloneQuality.nextTake')}
        onReset={() => resetAudioQuality(tierSettingsForTakes())}
        resetDisabled={disabled}
        className="w-90"
      >
        <Precision chosen={wavBits} engine={activeTts} disabled={disabled} />
        <Refinement steps={steps} engineId={activeTts?.id} disabled={disabled} />
        <label className="flex items-start gap-4">
          <span className="min-w-0 flex-1 font-medium">
            {t('cloneQuality.mastering')}
            <span className="block text-xs font-normal text-muted-foreground">{t('cloneQuality.masteringHint')}</span>
          </span>
          <Switch
            className="mt-0.5"
            aria-label={t('cloneQuality.mastering')}
            disabled={disabled}
            checked={mastered}
            onCheckedChange={(on) => setCloneSetting('effectPreset', on ? 'broadcast' : 'raw')}
          />
        </label>
      </ComposerPopover>
    </Popover>
  );
}

/** Megabytes of sound in a minute; null when the engine doesn't say what it makes. */
function sizePerMinute(engine: EngineBackend | undefined, bits: Bits): string | null {
  // Samples per second times channels times bytes per sample. At 24000 samples, one channel and 16
  // bits that is 48000 bytes a second, or 2.88 megabytes a minute before figure formats it. A
  // missing rate or channel count becomes 0, and the result null.
  const perSecond = (engine?.output_sample_rate ?? 0) * (engine?.output_channels ?? 0) * (bits / 8);
  return perSecond > 0 ? figure((perSecond * 60) / 1_000_000, 1) : null;
}

/** Where a key leads from one choice of a group; undefined for keys that don't move. */
function moveTo(key: string, from: number, count: number): number | undefined {
  // The arrows wrap at both ends. Of three choices, right from index 2 gives 3 % 3 = 0, and left
  // from 0 gives (0 + 3 - 1) % 3 = 2; adding count first keeps the remainder from going negative.
  switch (key) {
    case 'ArrowRight':
    case 'ArrowDown':
      return (from + 1) % count;
    case 'ArrowLeft':
    case 'ArrowUp':
      return (from + count - 1) % count;
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
  }
}

interface PrecisionProps {
  chosen: Bits;
  engine: EngineBackend | undefined;
  disabled: boolean;
}

/**
 * A radio group built from buttons. Only the chosen one can be reached with Tab, and the arrow
 * keys choose and move the focus in one step, so tabIndex has to follow the chosen value.
 */
function Precision({ chosen, engine, disabled }: PrecisionProps) {
  const { t } = useTranslation();
  const group = useRef<HTMLDivElement>(null);
  const sizeId = useId();
  const size = sizePerMinute(engine, chosen);
  const onKeyDown = (event: KeyboardEvent) => {
    // While disabled, a key counts as one that doesn't move, so it is neither used nor held back.
    const next = disabled ? undefined : moveTo(event.key, PRECISIONS.indexOf(chosen), PRECISIONS.length);
    if (next === undefined) return;
    // Only keys that move the choice get here. They must not scroll the page as well, nor reach
    // key handlers further out; Tab and Escape pass through.
    event.preventDefault();
    event.stopPropagation();
    setCloneSetting('wavBits', PRECISIONS[next]!);
    // The button is found by its position, so the group may hold nothing but the radio buttons, in
    // the order of PRECISIONS. It may still have a tabIndex of -1 at this point, which doesn't
    // keep code from focusing it.
    (group.current?.children[next] as HTMLElement | undefined)?.focus();
  };
  return (
    <div className="grid gap-2">
      <div
        ref={group}
        role="radiogroup"
        tabIndex={-1}
        aria-label={t('cloneQuality.title')}
        aria-describedby={sizeId}
        aria-disabled={disabled}
        className="flex flex-wrap gap-1.5"
        onKeyDown={onKeyDown}
      >
        {PRECISIONS.map((bits) => (
          <button
            key={bits}
            type="button"
            role="radio"
            aria-checked={bits === chosen}
            tabIndex={bits === chosen ? 0 : -1}
            disabled={disabled}
            className="grid min-w-fit flex-1 cursor-default content-start gap-0.5 rounded-md border p-2 text-start transition-colors hover:bg-muted disabled:opacity-50 aria-checked:border-icon-muted aria-checked:bg-accent"
            onClick={() => setCloneSetting('wavBits', bits)}
          >
            <span className="flex items-start justify-between gap-1 font-medium">
              {t(`cloneQuality.preset${bits}`)}
              {bits === chosen && <Check aria-hidden className="mt-0.5 size-3.5" />}
            </span>
            <span className="font-mono text-xs text-muted-foreground">
              <bdi>{t(`cloneQuality.bits${bits}`)}</bdi>
            </span>
          </button>
        ))}
      </div>
      <div className="text-xs text-muted-foreground">
        <p>{t(`cloneQuality.hint${chosen}`)}</p>
        <p id={sizeId}>{size ? t('cloneQuality.size', { size }) : t('cloneQuality.sizeUnknown')}</p>
      </div>
    </div>
  );
}

interface RefinementProps {
  /**
   * Null when no number is set; effectiveSamplingSteps gives the slider the number to show.
   */
  steps: number | null;
  engineId: string | undefined;
  disabled: boolean;
}

/** For engines that take a number of steps. */
function Refinement({ steps, engineId, disabled }: RefinementProps) {
  const { t } = useTranslation();
  const range = samplingStepRange(engineId);
  const best = bestSamplingSteps(engineId);
  // Both are needed: the range bounds the slider, and the best number goes into the hint. The test
  // against null lets a best of 0 through.
  if (!range || best === null) return null;
  // The slider's value is rounded before it is stored, so the setting stays a whole number. The
  // note beside it is a button back to the best quality while the steps are below it, and a plain
  // badge otherwise.
  return (
    <div className="grid gap-1.5">
      <SliderField
        {...range}
        step={1}
        label={t('cloneQuality.effort')}
        value={effectiveSamplingSteps(steps, engineId)}
        disabled={disabled}
        onChange={(next) => setCloneSetting('steps', Math.round(next))}
        note={
          belowBestQuality(steps, engineId) ? (
            <Button variant="ghost" size="xs" className="-my-0.5" disabled={disabled} onClick={restoreBestQuality}>
              {t('cloneQuality.restore')}
            </Button>
          ) : (
            <Badge variant="secondary">{t('cloneQuality.best')}</Badge>
          )
        }
      />
      <p className="text-xs text-muted-foreground">{t('cloneQuality.effortHint', { best })}</p>
    </div>
  );
}
