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

/** One large figure and what it counts. */
export function Figure({ value, label, hint }: { value: ReactNode; label: ReactNode; hint?: ReactNode }) {
  return (
    <div className="flex flex-col border-s border-b px-4 py-3">
      <dt className="order-1">
        {label}
        {hint && <span className="block text-xs text-muted-foreground">{hint}</span>}
      </dt>
      <dd className="text-xl font-semibold tabular-nums">
        <bdi>{value}</bdi>
      </dd>
    </div>
  );
}
