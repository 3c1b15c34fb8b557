import type { ReactNode } from 'react';

/** A part of what opens from a line's chip. */
export const ChipSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-[minmax(0,1fr)] gap-1">
    <h3 className="px-2 pt-1 text-xs text-muted-foreground">{title}</h3>
    {children}
  </section>
);
