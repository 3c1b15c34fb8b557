import type { ReactNode } from 'react';

interface ChipSectionProps {
  title: string;
  hint?: string;
  children: ReactNode;
}

/** A part of what opens from a line's chip. */
export function ChipSection({ title, hint, children }: ChipSectionProps) {
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-1">
      <h3 className="px-2 pt-1 text-xs text-muted-foreground">{title}</h3>
      {children}
      {hint && <p className="max-w-60 px-2 pb-1 text-xs text-muted-foreground">{hint}</p>}
    </section>
  );
}
