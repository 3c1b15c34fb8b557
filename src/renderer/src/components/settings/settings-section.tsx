import { use, useId, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { SettingsPageTitleContext, SettingsSectionTitleContext } from './page-title.ts';

const CONTENT = {
  rows: 'divide-y rounded-lg border bg-card',
  cards: 'grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))] gap-3',
  plain: undefined,
};

interface SettingsSectionProps {
  title: string;
  icon?: ReactNode;
  /** How many rows there are. */
  count?: number | undefined;
  /** At the heading's end: a search field or a figure for the whole section. */
  end?: ReactNode;
  /** What it is for, above its content. */
  lede?: string;
  /** `plain` is for content that has a panel of its own. */
  contentVariant?: 'rows' | 'cards' | 'plain';
  children: ReactNode;
}

/**
 * Settings that belong together, as rows of one panel or as cards. A heading that only repeats the title bar above it
 * or its single row is there for screen readers alone.
 */
export function SettingsSection({
  title,
  icon,
  count,
  end,
  lede,
  contentVariant = 'rows',
  children,
}: SettingsSectionProps) {
  const heading = useId();
  const pageNamed = use(SettingsPageTitleContext) === title;
  return (
    <section aria-labelledby={heading} className="group/section grid grid-cols-[minmax(0,1fr)] gap-3">
      <div
        className={cn(
          'flex items-center gap-1.5 font-medium text-muted-foreground',
          !end && 'group-has-[>div>[data-repeats-section]:only-child]/section:sr-only',
          !end && pageNamed && 'group-first/section:sr-only',
        )}
      >
        {icon && <span aria-hidden>{icon}</span>}
        <h2 id={heading} className="min-w-0 truncate">
          {title}
        </h2>
        {count !== undefined && <span className="font-normal tabular-nums">{count}</span>}
        {end && <div className="ms-auto">{end}</div>}
      </div>
      {lede && <p className="max-w-prose text-muted-foreground">{lede}</p>}
      <div className={CONTENT[contentVariant]}>
        <SettingsSectionTitleContext value={title}>{children}</SettingsSectionTitleContext>
      </div>
    </section>
  );
}
