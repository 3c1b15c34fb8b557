/*
 * Lays out the lists of the sync panel: a headed group and the rows in it. A group's heading
 * labels its list through `id`, and a row puts its own `id` on the name so that the control passed
 * as `children` can refer to it. Ids must therefore be unique on the page.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

/** A list within a panel of settings, under a heading of its own. */
export const SyncGroup = ({ id, title, children }: { id: string; title: string; children: ReactNode }) => (
  <div className="py-2">
    <h3 id={id} className="px-4 py-1 text-xs font-medium text-muted-foreground">
      {title}
    </h3>
    <ul aria-labelledby={id}>{children}</ul>
  </div>
);

interface SyncRowProps {
  /** Of the name, for what names the control. */
  id: string;
  icon: LucideIcon;
  name: string;
  badge?: ReactNode;
  meta?: string | undefined;
  muted?: boolean;
  children?: ReactNode;
}

/**
 * `icon` is renamed because JSX takes a lowercase tag for an HTML element. `muted` only dims the
 * icon and the name; the caller has to disable the control itself.
 */
export const SyncRow = ({ id, icon: Icon, name, badge, meta, muted = false, children }: SyncRowProps) => (
  <li className="flex min-h-9 items-center gap-3 px-4 py-1">
    <Icon aria-hidden className={cn('shrink-0 text-icon-muted', muted && 'opacity-50')} />
    <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3">
      <span className="flex min-w-0 items-center gap-2">
        <span id={id} className={cn('truncate', muted && 'text-muted-foreground')}>
          {name}
        </span>
        {badge}
      </span>
      {meta && <span className="min-w-0 text-xs wrap-anywhere text-muted-foreground">{meta}</span>}
    </div>
    {children}
  </li>
);
