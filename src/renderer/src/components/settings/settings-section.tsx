import { use, useId, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { SettingsPageTitleContext } from './page-title.ts';

interface SettingsSectionProps {
  title: string;
  icon?: ReactNode;
  contentVariant?: 'rows' | 'cards';
  children: ReactNode;
}

/** Settings that belong together, as rows of one panel or as cards. */
export function SettingsSection({ title, icon, contentVariant = 'rows', children }: SettingsSectionProps) {
  const heading = useId();
  // The title bar above already says the page's own name.
  const named = use(SettingsPageTitleContext) === title;
  return (
    <section aria-labelledby={heading} className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <h2
        id={heading}
        className={cn('flex items-center gap-1.5 font-medium text-muted-foreground', named && 'sr-only')}
      >
        {icon && <span aria-hidden>{icon}</span>}
        {title}
      </h2>
      <div
        className={
          contentVariant === 'rows'
            ? 'divide-y rounded-lg border bg-card'
            : 'grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))] gap-3'
        }
      >
        {children}
      </div>
    </section>
  );
}
