/*
 * Lays out one read-only fact as a heading with its value at the far end of the row, and an
 * optional description beneath the value.
 */
import type { ReactNode } from 'react';

interface FactRowProps {
  /**
   * Put on the heading, whose tabIndex of -1 lets script focus it while the Tab key passes it by.
   */
  id: string;
  title: string;
  icon?: ReactNode;
  description?: string;
  children: ReactNode;
}

/** Something that is so, and that nobody sets here. */
export const FactRow = ({ id, title, icon, description, children }: FactRowProps) => (
  <div className="flex flex-wrap items-baseline justify-between gap-x-6 gap-y-0.5 px-4 py-2">
    <h3 id={id} tabIndex={-1} className="flex items-center gap-2 rounded-sm font-medium [&>svg]:text-icon-muted">
      {title}
      {icon}
    </h3>
    <div className="min-w-0 text-end font-mono text-xs leading-5 wrap-anywhere select-text">
      <bdi>{children}</bdi>
      {description && <p className="font-sans text-muted-foreground">{description}</p>}
    </div>
  </div>
);
