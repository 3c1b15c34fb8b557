import { cn } from '#page/lib/cn.ts';

export type StateTone = 'ready' | 'idle' | 'busy' | 'warning' | 'error' | 'neutral';

/** Each has a shape of its own: nobody has to know the colours. */
const SHAPES: Readonly<Record<StateTone, string>> = {
  ready: 'rounded-full bg-success',
  idle: 'rounded-full border-[1.5px] border-primary',
  busy: 'animate-pulse rounded-full bg-warning ring-2 ring-warning/35',
  warning: 'rotate-45 rounded-[1px] bg-warning',
  error: 'rounded-[1px] bg-destructive',
  neutral: 'h-0.5 rounded-full bg-icon-muted',
};

/** A state at a glance. Its words stand beside it, if only for assistive technology. */
export const StateMark = ({ tone, className }: { tone: StateTone; className?: string }) => (
  <span aria-hidden data-tone={tone} className={cn('block size-2 shrink-0', SHAPES[tone], className)} />
);
