import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

/** Fields and pickers in a panel are a tint without a line. */
const quietFields = [
  '[--field-edge:transparent] [--field-ground:color-mix(in_oklab,var(--foreground)_5%,transparent)]',
  '[&_[data-picker]]:border-transparent [&_[data-picker]]:bg-(--field-ground)',
].join(' ');

/** How the content of each kind of panel sits in it. */
const VARIANTS = {
  controls: `${quietFields} [&_summary]:min-h-8 [&_summary]:content-center [&_summary]:font-medium [&_h3]:font-medium`,
  navigation: `${quietFields} flex flex-col gap-0.5`,
  library: quietFields,
};
/** Room for the scroll bar is kept at the end, in place of a margin. */
const scrollingColumn = 'relative overflow-x-hidden ps-2 [scrollbar-gutter:stable]';

export type PanelVariant = keyof typeof VARIANTS;

interface PanelBodyProps {
  variant: PanelVariant;
  className?: string | undefined;
  footer?: ReactNode;
  children: ReactNode;
}

/** What a panel is for, scrolling, above what stays at its foot. */
export function PanelBody({ variant, className, footer, children }: PanelBodyProps) {
  // A list has its own place beside the page, also where all else scrolls.
  const scrolls = variant === 'controls' ? 'page-scroll' : 'min-h-0 overflow-y-auto';
  return (
    <>
      <div className={cn('flex-1 py-3', scrolls, scrollingColumn, VARIANTS[variant], className)}>{children}</div>
      {footer && (
        <div className={cn('max-h-[70%] shrink-0 border-t border-sidebar-border py-2', scrolls, scrollingColumn)}>
          {footer}
        </div>
      )}
    </>
  );
}
