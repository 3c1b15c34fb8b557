import { Meter as BaseMeter } from '@base-ui/react/meter';
import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

/** Colour is for a meter that asks for something: most are grey. */
const fills = { quiet: 'bg-icon-muted', normal: 'bg-primary', warning: 'bg-warning', error: 'bg-destructive' };

interface MeterProps {
  label: ReactNode;
  /** How much is taken, from 0 to `max`. */
  value: number;
  max?: number;
  /** The amount in words, as "5.2 / 12 GB". */
  text: string;
  /** Stands before the label. */
  icon?: ReactNode;
  /** A second line, above the bar. */
  children?: ReactNode;
  tone?: keyof typeof fills;
  className?: string;
}

/** How much of something there is: memory, processor, disk. What moves towards an end is a `Progress`. */
export function Meter({ label, value, max = 100, text, icon, children, tone = 'quiet', className }: MeterProps) {
  return (
    <BaseMeter.Root
      data-slot="meter"
      value={Math.min(max, Math.max(0, value))}
      max={max}
      getAriaValueText={() => text}
      className={cn('grid min-w-0 gap-1', className)}
    >
      <div className="flex items-center gap-2 [&>svg]:text-icon-muted">
        {icon}
        <BaseMeter.Label className="min-w-0 flex-1 truncate">{label}</BaseMeter.Label>
        <bdi aria-hidden className="shrink-0 tabular-nums">
          {text}
        </bdi>
      </div>
      {children}
      <BaseMeter.Track
        data-slot="meter-track"
        className="mt-0.5 h-(--meter-height,0.25rem) overflow-hidden rounded-full bg-foreground/8"
      >
        <BaseMeter.Indicator
          className={cn(
            'h-full rounded-full transition-[width] duration-200 ease-out forced-colors:bg-[Highlight]',
            fills[tone],
          )}
        />
      </BaseMeter.Track>
    </BaseMeter.Root>
  );
}
