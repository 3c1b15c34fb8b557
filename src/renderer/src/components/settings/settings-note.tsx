import type { ReactNode } from 'react';

/** What holds for the rows above it. `announced`: it is read out, because it follows from what was just changed. */
export function SettingsNote({ announced = false, children }: { announced?: boolean; children: ReactNode }) {
  const Element = announced ? 'output' : 'p';
  return <Element className="block px-4 py-3 text-xs text-muted-foreground">{children}</Element>;
}
