import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

interface SettingsRowProps {
  /** Of the title: the settings search scrolls to it and focuses it. */
  id: string;
  title: string;
  titleHidden?: boolean;
  description?: ReactNode;
  children?: ReactNode;
  variant?: 'row' | 'card';
  active?: boolean;
  className?: string;
}

const LOOKS = {
  row: 'grid min-h-14 gap-x-6 gap-y-2 px-4 py-3 @md/settings:flex @md/settings:items-center @md/settings:justify-between',
  card: [
    'flex min-h-36 flex-col justify-between gap-4 rounded-lg border bg-card p-4 transition-colors motion-reduce:transition-none',
    'hover:border-input data-active:border-primary data-active:bg-[color-mix(in_oklab,var(--primary)_6%,var(--card))]',
  ].join(' '),
};

/** One setting: its name and what it does, and the controls for it. */
export function SettingsRow({
  id,
  title,
  titleHidden = false,
  description,
  children,
  variant = 'row',
  active = false,
  className,
}: SettingsRowProps) {
  return (
    <div data-slot="settings-row" data-active={active || undefined} className={cn(LOOKS[variant], className)}>
      <div className="min-w-0">
        <h3 id={id} tabIndex={-1} className={cn('w-fit rounded-sm font-medium', titleHidden && 'sr-only')}>
          {title}
        </h3>
        {description && (
          <p className={cn('text-xs text-muted-foreground', variant === 'card' && 'wrap-anywhere')}>{description}</p>
        )}
      </div>
      <div
        role="group"
        aria-labelledby={id}
        className={cn(
          'flex min-w-0 flex-wrap items-center gap-2 empty:hidden [&>*]:max-w-full',
          variant === 'row' && '@md/settings:shrink-0 @md/settings:justify-end',
        )}
      >
        {children}
      </div>
    </div>
  );
}
