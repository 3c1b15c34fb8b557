import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

/** A line across the window's foot, for what is wrong whatever page is open. */
export function WindowAlert({ slot, children }: { slot: string; children: ReactNode }) {
  return (
    <div
      role="alert"
      data-slot={slot}
      className="flex min-h-10 shrink-0 items-center justify-center gap-2.5 border-t bg-error-surface px-4 py-2"
    >
      <CircleAlert aria-hidden className="shrink-0 text-destructive-foreground" />
      {children}
    </div>
  );
}
