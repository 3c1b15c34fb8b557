/*
 * Gives the other sections their shared frame: a titled grid and a wrapping row.
 */
import type { ReactNode } from 'react';

/**
 * `minmax(0,1fr)` lets the column shrink below its content's width.
 */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="grid grid-cols-[minmax(0,1fr)] gap-4">
      <h2 className="font-medium text-muted-foreground">{title}</h2>
      {children}
    </section>
  );
}

export function Row({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-2">{children}</div>;
}
