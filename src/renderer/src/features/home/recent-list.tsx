/*
 * Frames one section of recent things: a label with an icon, a link to the projects page and a
 * list around the rows it is given.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { RowKind } from '#page/lib/projects/library-kinds.ts';

interface RecentListProps {
  title: string;
  /**
   * The component itself, not an element. It is renamed to Icon below because JSX takes lowercase
   * names for HTML tags.
   */
  icon: LucideIcon;
  /** What the projects page shows of the others; all projects when not given. */
  kind?: RowKind;
  /**
   * Must be li elements, as they are placed directly in the ul.
   */
  children: ReactNode;
}

/** The latest of a kind, with the way to the others. */
export function RecentList({ title, icon: Icon, kind, children }: RecentListProps) {
  const { t } = useTranslation();
  // Without a projects page there is no link. Its aria-label starts with the title, since several
  // of these lists can stand side by side with the same visible link text.
  const { hasPage } = usePages();
  return (
    <section className="min-w-0 px-[9px]">
      <div className="flex items-center px-2 pb-1.5">
        <SectionLabel>
          <Icon aria-hidden />
          {title}
        </SectionLabel>
        {hasPage('/projects') && (
          <PageLink
            to="/projects"
            hash={kind}
            aria-label={`${title}: ${t('projects.all')}`}
            className="ms-auto rounded-sm font-medium text-muted-foreground hover:text-foreground"
          >
            {t('projects.all')}
          </PageLink>
        )}
      </div>
      <ul className="grid grid-cols-[minmax(0,1fr)] gap-0.5">{children}</ul>
    </section>
  );
}
