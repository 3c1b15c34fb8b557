/*
 * Sets the overall tier, or that of one family, with a slider and a switch for the automatic
 * choice. Dragging changes just the draft in useTierChoice; letting go or using the switch runs
 * decide, which saves through choose and may open the panel. The panel holds the caller's extra
 * content and the hardware plan, and opens either from the tier's name or from the line about the
 * hardware. Two refs, for who opened the panel and when the last choice was made, steer focus and
 * closing without causing a render.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Check, CircleHelp, Gauge } from 'lucide-react';
import { useId, useRef, useState, type ReactNode, type RefObject } from 'react';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { Slider } from '#page/components/ui/slider.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { type HardwareVerdict, performanceTiers } from '#shared/wire/performance.ts';
import { HardwarePlan } from './hardware-plan.tsx';
import { TierFailure } from './tier-failure.tsx';
import { tierIcons } from './tier-icons.ts';
import { useTierChoice, type TierChoiceOptions } from './use-tier-choice.ts';

/**
 * The satisfies clause demands an entry for each verdict, while as const keeps the texts as
 * literal keys that the translation function accepts.
 */
const VERDICTS = {
  fits: { text: 'performanceHardware.fits', Icon: Check, tone: 'text-success' },
  limited: { text: 'performanceHardware.adjusted', Icon: Gauge, tone: 'text-warning-foreground' },
  unknown: { text: 'performanceHardware.unknown', Icon: CircleHelp, tone: 'text-icon-muted' },
} as const satisfies Record<HardwareVerdict, { text: PlainKey; [more: string]: unknown }>;

/** How long the pointer rests on the tier's name before the panel opens. */
const REST_MS = 200;
/** For how long the panel stays while a choice is saved: what comes of it is to be seen, but a hung backend holds nobody. */
const STAY_MS = 2000;
/**
 * The slider works with positions, not names: a tier's index in performanceTiers is its place on
 * the line, so the order of that list is the order on screen.
 */
const TICKS = performanceTiers.map((_, position) => position);

interface TierSliderProps extends TierChoiceOptions {
  /**
   * Has to be handed on even when undefined, which the component's default turns into true.
   */
  showHardware: boolean | undefined;
  extra: ReactNode;
  anchor: RefObject<Element | null> | undefined;
}

/** From fast to best on one line, or whatever suits the machine. */
export function TierSlider({ family = null, onApplied, showHardware = true, extra, anchor }: TierSliderProps) {
  const { t } = useTranslation();
  const id = useId();
  const [open, setOpen] = useState(false);
  /** The panel has opened by itself, and leaves the keyboard where it is. */
  const chosen = useRef(false);
  // Starts at minus infinity so that the time since the last choice is infinite until there is
  // one, and the panel is not held open.
  const decidedAt = useRef(-Infinity);
  const control = useTierChoice({ family, onApplied });
  const { state, selected, supported, disabled, busy, isSaving, draft, setDragged, choose } = control;

  // With extra content the tier's name becomes the trigger, and the separate line about the
  // hardware is left out.
  const inPanel = extra !== undefined && family === null;
  const plan = family === null ? state?.plan : undefined;
  const automatic = selected === 'auto';
  // A draft wins, then what the automatic choice has resolved to, then the stored tier. It stays
  // undefined until the state has loaded, or while an automatic choice has no plan; the name then
  // reads as automatic.
  const shown = draft ?? (automatic ? plan?.resolved : selected);
  // The slider has no position for 'auto', so it needs a real tier. While 'auto' is being saved
  // and the plan resolves to 'quality', the name says automatic but the thumb stands at 'quality';
  // without a plan it stands at 'balanced'.
  const tier = shown === undefined || shown === 'auto' ? (plan?.resolved ?? 'balanced') : shown;
  const TierIcon = tierIcons[tier];
  const name = t(`performanceProfile.${shown ?? 'auto'}`);
  const verdict = plan && VERDICTS[plan.status];
  const summary = isSaving ? t('common.saving') : verdict ? t(verdict.text) : '';

  // Saves a choice made by slider or switch. The focused element has to be noted before choose
  // disables the controls, and the time before the panel opens. As choose handles a failed save
  // itself, the focus is looked after in that case too.
  const decide = async (next: Parameters<typeof choose>[0]) => {
    const held = document.activeElement;
    decidedAt.current = performance.now();
    // A panel that is already open keeps its focus rule, and a disabled control opens nothing,
    // since choose would save nothing.
    if (inPanel && !disabled && !open) {
      chosen.current = true;
      setOpen(true);
    }
    await choose(next);
    // The control was disabled meanwhile, which takes the keyboard from it.
    requestAnimationFrame(() => {
      // The frame's wait gives the control time to be rendered enabled again, as a disabled one
      // can't take focus. If the focus is no longer on the body, the user has moved on and is left
      // there.
      if (document.activeElement === document.body && held instanceof HTMLElement) held.focus();
    });
  };
  const help = !supported ? 'performanceProfile.noTarget' : busy ? 'sidebarTools.wait' : 'sidebarTools.speedHelp';
  // Saving counts as busy too, but gets no tooltip about waiting; the summary already tells of it.
  const obstacle = (busy && !isSaving) || !supported ? t(help) : undefined;
  const label = (
    <>
      <TierIcon aria-hidden className="size-3.5 text-icon-muted" />
      <span title={name} className="truncate">
        {name}
      </span>
    </>
  );

  return (
    <Popover
      open={open}
      onOpenChange={(next) => {
        // Requests that come through here are not decide's, which sets the state directly, so a
        // panel opened this way may take the focus.
        chosen.current = false;
        // Turns down a request to close while a recent choice is still being saved: 500 ms after
        // it the panel stays, 2500 ms after it closes. Once saving is over, the next request
        // closes it at any time.
        setOpen(next || (inPanel && isSaving && performance.now() - decidedAt.current < STAY_MS));
      }}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-1" title={obstacle}>
        <div className="flex items-center justify-between gap-2 text-xs text-muted-foreground">
          <span className="min-w-0">{supported ? t('performanceProfile.title') : t('modelSettings.unavailable')}</span>
          <label className="flex items-center gap-1.5" title={obstacle ?? t('performanceProfile.autoHint')}>
            {t('performanceProfile.auto')}
            <Switch
              size="sm"
              aria-describedby={`${id}-auto`}
              checked={automatic}
              disabled={disabled}
              onCheckedChange={() => void decide(automatic ? (plan?.resolved ?? 'balanced') : 'auto')}
            />
          </label>
          <span id={`${id}-auto`} hidden>
            {t('performanceProfile.autoHint')}
          </span>
        </div>
        <div className="flex items-center gap-3">
          <Slider
            className={cn('min-w-0 flex-1', automatic && 'opacity-80')}
            min={0}
            max={TICKS.length - 1}
            step={1}
            ticks={TICKS}
            value={[performanceTiers.indexOf(tier)]}
            disabled={disabled}
            thumbProps={{
              'aria-label': t('performanceProfile.title'),
              'aria-describedby': `${id}-help`,
              // Without this a screen reader would read out the bare position instead of the
              // tier's name.
              getAriaValueText: (_, position) => t(`performanceProfile.${performanceTiers[position]!}`),
            }}
            onValueChange={(value) => setDragged(performanceTiers[[value].flat()[0]!]!)}
            onValueCommitted={(value) => void decide(performanceTiers[[value].flat()[0]!]!)}
          />
          {inPanel ? (
            <PopoverTrigger
              openOnHover
              delay={REST_MS}
              aria-label={summary ? joinFacts([name, summary]) : undefined}
              className="flex min-h-6 min-w-0 max-w-3/5 items-center gap-1.5 rounded-sm font-medium"
            >
              {label}
            </PopoverTrigger>
          ) : (
            supported && <span className="flex min-w-0 max-w-3/5 items-center gap-1.5 font-medium">{label}</span>
          )}
        </div>
        <span id={`${id}-help`} hidden>
          {t(help)}
        </span>
        {verdict && showHardware && !inPanel && (
          <PopoverTrigger className="flex min-h-6 items-center gap-1.5 rounded-sm text-start text-xs text-muted-foreground">
            <verdict.Icon aria-hidden className={cn('size-3.5', verdict.tone)} />
            <output>{summary}</output>
          </PopoverTrigger>
        )}
        <TierFailure control={control} />
      </div>
      <PopoverContent
        anchor={anchor}
        side="inline-end"
        align="end"
        collisionPadding={8}
        aria-label={t('performanceProfile.title')}
        initialFocus={() => !chosen.current}
        className="w-80"
      >
        {extra}
        {plan && extra && <hr />}
        {plan && <HardwarePlan plan={plan} open={open} />}
      </PopoverContent>
    </Popover>
  );
}
