import type { ReactNode } from 'react';

/** The body of a settings page: it scrolls and writes in one column. With `fullBleed` its child does both itself. */
export function SettingsContent({
  fullBleed = false,
  children,
}: {
  fullBleed?: boolean | undefined;
  children: ReactNode;
}) {
  if (fullBleed) return <div className="flex min-h-0 flex-1 flex-col">{children}</div>;
  return (
    <div className="relative @container/settings min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable_both-edges]">
      <div
        data-slot="settings-column"
        className="mx-auto grid w-[min(100%-2*var(--margin),var(--column))] grid-cols-[minmax(0,1fr)] gap-8 py-6"
      >
        {children}
      </div>
    </div>
  );
}
