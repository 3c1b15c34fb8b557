import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

export type StateTone = 'ready' | 'idle' | 'busy' | 'warning' | 'error' | 'neutral';

/** Each has a shape of its own: nobody has to know the colours, or to be shown them. */
const SHAPES: Readonly<Record<StateTone, { colour: string; shape: ReactNode }>> = {
  ready: { colour: 'text-success', shape: <circle cx="4" cy="4" r="4" /> },
  idle: {
    colour: 'text-primary',
    shape: <circle cx="4" cy="4" r="3.25" fill="none" stroke="currentColor" strokeWidth="1.5" />,
  },
  busy: {
    colour: 'animate-pulse text-warning',
    shape: (
      <>
        <circle cx="4" cy="4" r="2.25" />
        <circle cx="4" cy="4" r="4.25" fill="none" stroke="currentColor" />
      </>
    ),
  },
  warning: { colour: 'text-warning', shape: <path d="M4-1 9 4 4 9-1 4Z" /> },
  error: { colour: 'text-destructive', shape: <rect width="8" height="8" rx="1" /> },
  neutral: { colour: 'text-icon-muted', shape: <rect y="3" width="8" height="2" rx="1" /> },
};

/** A state at a glance. Its words stand beside it, if only for assistive technology. */
export function StateMark({ tone, className }: { tone: StateTone; className?: string }) {
  const { colour, shape } = SHAPES[tone];
  return (
    <span aria-hidden data-tone={tone} className={cn('block size-2 shrink-0', colour, className)}>
      <svg viewBox="0 0 8 8" fill="currentColor" className="block size-2 overflow-visible">
        {shape}
      </svg>
    </span>
  );
}
