import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

/** How the content of each kind of panel sits in it. */
const VARIANTS = {
  controls: '[&_summary]:min-h-8 [&_summary]:content-center [&_summary]:font-medium [&_h3]:font-medium',
  navigation: 'flex flex-col gap-0.5',
  library:
    '[&_[data-slot=input]]:border-transparent [&_[data-slot=input]]:bg-[color-mix(in_oklab,var(--foreground)_5%,transparent)]',
};
export type PanelVariant = keyof typeof VARIANTS;

interface PanelBodyProps {
  variant: PanelVariant;
  className: string | undefined;
  footer: ReactNode;
  children: ReactNode;
}

/** What a panel is for, scrolling, above what stays at its foot. */
export function PanelBody({ variant, className, footer, children }: PanelBodyProps) {
  return (
    <>
      <div
        className={cn(
          'min-h-0 flex-1 overflow-y-auto px-2 py-3 [scrollbar-gutter:stable]',
          VARIANTS[variant],
          className,
        )}
      >
        {children}
      </div>
      {footer && (
        <div className="max-h-[70%] shrink-0 overflow-y-auto border-t border-sidebar-border p-2">{footer}</div>
      )}
    </>
  );
}
