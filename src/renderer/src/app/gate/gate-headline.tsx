import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

interface GateHeadlineProps {
  /** The state at a glance, before it is read. */
  sign: ReactNode;
  heading: string;
  failed?: boolean;
  children: ReactNode;
}

export function GateHeadline({ sign, heading, failed = false, children }: GateHeadlineProps) {
  return (
    <section className="grid justify-items-start gap-3">
      <div className="flex items-center gap-2">{sign}</div>
      <h1 className={cn('text-xl font-semibold text-balance', failed && 'text-destructive-foreground')}>{heading}</h1>
      {children}
    </section>
  );
}
