/*
 * Lays out one setting, with `variant` picking the frame from `LOOKS` and the placing of the
 * controls from `CONTROLS`. The row also compares its title with the one its section provides
 * through context and marks itself when they match; the section's styles use that mark to hide a
 * heading that would say the same twice. `id` names the groups of controls as well as the title,
 * so it must be unique on the page.
 */
import { ChevronRight } from 'lucide-react';
import { use, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import type { PageAddress } from '#page/lib/pages/addresses.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { SettingsSectionTitleContext } from './page-title.ts';

interface SettingsRowProps {
  /** Of the title: the settings search scrolls to it and focuses it. */
  id: string;
  title: ReactNode;
  titleHidden?: boolean;
  description?: ReactNode;
  /** The controls. */
  children?: ReactNode;
  /** Needs the whole width, below the words and the controls. */
  below?: ReactNode;
  /** Makes the whole row a link to that page. */
  to?: PageAddress;
  /** A `stacked` row has its controls below the words, as wide as these. */
  variant?: 'row' | 'stacked' | 'card';
  /**
   * Of the looks, only `card` styles this.
   */
  active?: boolean;
  className?: string;
}

const LOOKS = {
  row: 'grid min-h-14 gap-x-6 gap-y-2 px-4 py-3 @md/settings:flex @md/settings:items-center @md/settings:justify-between',
  stacked: 'grid gap-2 px-4 py-3',
  card: [
    'flex min-h-36 flex-col justify-between gap-4 rounded-lg border bg-card p-4 transition-colors motion-reduce:transition-none',
    'hover:border-input data-active:border-primary data-active:bg-[color-mix(in_oklab,var(--primary)_6%,var(--card))]',
  ].join(' '),
};

/**
 * Has the same keys as `LOOKS`, so a new variant needs an entry in both.
 */
const CONTROLS = {
  row: 'flex-wrap items-center gap-2 @md/settings:max-w-2/3 @md/settings:shrink-0 @md/settings:justify-end',
  stacked: 'items-end gap-2',
  card: 'flex-wrap items-center gap-2',
};

/** One setting: its name and what it does, and the controls for it. */
export function SettingsRow({
  id,
  title,
  titleHidden = false,
  description,
  children,
  below,
  to,
  variant = 'row',
  active = false,
  className,
}: SettingsRowProps) {
  // A strict comparison, so a title given as an element never matches the section's string. A
  // hidden title doesn't count either, or the name would be visible nowhere.
  const repeats = use(SettingsSectionTitleContext) === title && !titleHidden;
  // `undefined` leaves the attribute out. React would write false as the text "false", and the
  // section's selector asks only whether the attribute is there.
  const mark = { 'data-repeats-section': repeats || undefined };
  // With `to`, `relative` makes this box the frame for the link's `after:inset-0` layer, which is
  // what makes the whole row clickable.
  const row = (
    <div
      data-slot="settings-row"
      data-active={active || undefined}
      {...mark}
      className={cn(LOOKS[variant], to && 'relative flex items-center justify-between hover:bg-muted', className)}
    >
      <div className="min-w-0">
        <h3 id={id} tabIndex={-1} className={cn('w-fit rounded-sm font-medium', titleHidden && 'sr-only')}>
          {to ? (
            <PageLink to={to} className="after:absolute after:inset-0 focus-visible:-outline-offset-2">
              {title}
            </PageLink>
          ) : (
            title
          )}
        </h3>
        {description && (
          <div className={cn('text-xs text-muted-foreground', variant === 'card' && 'wrap-anywhere')}>
            {description}
          </div>
        )}
      </div>
      <div
        role="group"
        aria-labelledby={id}
        className={cn(
          'flex min-w-0 empty:hidden [&>*]:max-w-full [&>[data-slot=toggle-group]:not([data-variant=segmented])]:flex-wrap',
          CONTROLS[variant],
        )}
      >
        {children}
      </div>
      {to && <ChevronRight aria-hidden className="turns text-icon-muted" />}
    </div>
  );
  // With `below` the outer box needs the mark too: the section's selector looks only at direct
  // children of its content, and the row is now one level deeper.
  if (!below) return row;
  return (
    <div {...mark}>
      {row}
      <div role="group" aria-labelledby={id} className="px-4 pb-3">
        {below}
      </div>
    </div>
  );
}
