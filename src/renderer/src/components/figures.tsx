import type { ReactNode } from 'react';

/** Figures side by side, as rows of a panel, with hairlines between them. */
export function Figures({ children }: { children: ReactNode }) {
  return (
    // The outer lines lie under the panel's own edge.
    <div className="overflow-hidden">
      <dl className="-ms-px -mb-px grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))]">{children}</dl>
    </div>
  );
}

/** What is counted, and the figure below it: “1” before “Voices” would be wrong in most languages. */
export function Figure({ value, label, hint }: { value: ReactNode; label: ReactNode; hint?: ReactNode }) {
  return (
    <div className="border-s border-b px-4 py-3">
      <dt>{label}</dt>
      <dd className="text-xl font-semibold tabular-nums">
        <bdi>{value}</bdi>
        {hint && <span className="block text-xs font-normal text-muted-foreground">{hint}</span>}
      </dd>
    </div>
  );
}
