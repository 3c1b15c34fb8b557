import { ArrowLeft, Settings } from 'lucide-react';
import { Fragment, useEffect, useRef, useState } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { showInBox } from '#page/lib/layout/scroll-box.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePageBefore } from '#page/lib/pages/use-page-before.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { SettingsField } from './page-sections.ts';
import type { SettingsPageEntry, SettingsSubpage } from './pages.ts';
import { findPages, matchesOf, type FoundPage } from './search.ts';
import { useSettingsFields } from './use-settings-pages.ts';

interface SettingsNavProps {
  pages: readonly SettingsPageEntry[];
  shown: SettingsSubpage;
  /** Takes the setting to focus once its page shows; null forgets an earlier one. */
  onTarget: (field: SettingsField | null) => void;
}

const secondRow = 'min-h-7 shrink-0 gap-1 py-1 ps-8 pe-0.5 text-xs text-muted-foreground hover:text-foreground';
const thirdRow = cn(secondRow, 'ps-13');

/** The list of settings pages, narrowed by typing. A query takes entries away and never reorders them. */
export function SettingsNav({ pages, shown, onTarget }: SettingsNavProps) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  const before = usePageBefore();
  const wayBack = before && !before.startsWith('/settings') ? before : '/clone';
  const fieldsOf = useSettingsFields();
  const [query, setQuery] = useState('');
  const needle = query.trim();
  const found = findPages(t, pages, fieldsOf, needle);
  const atFoot = pages.filter((page) => page.atFoot);

  const open = ({ to }: SettingsSubpage, field: SettingsField | null) => {
    onTarget(field);
    if (field) setQuery('');
    runRendererTask('Open settings search result', () => navigate(to));
  };
  const openFirstMatch = () => {
    const [match] = found.flatMap(matchesOf);
    if (needle && match) open(match.page, match.field ?? null);
  };
  const list = useRef<HTMLElement>(null);
  // Above a narrow page the list is short.
  useEffect(() => {
    const current = list.current?.querySelector<HTMLElement>('[aria-current]');
    if (current) showInBox(current);
  }, [shown]);
  const link = (page: SettingsSubpage, className: string) => (
    <PageLink
      key={page.to}
      to={page.to}
      current={page === shown}
      title={t(page.label)}
      className={cn(listRow, className)}
      onClick={() => onTarget(null)}
    >
      <page.icon aria-hidden />
      {/* It keeps the room of the weight that it has while it is chosen, so that nothing below moves. */}
      <span
        data-label={t(page.label)}
        className="grid min-w-0 grid-cols-[minmax(0,1fr)] items-center hyphens-auto wrap-anywhere *:[grid-area:1/1] after:invisible after:font-medium after:content-[attr(data-label)] after:[grid-area:1/1]"
      >
        <span>{t(page.label)}</span>
      </span>
    </PageLink>
  );

  const settings = ({ page, fields }: FoundPage, className: string) =>
    fields.map((field) => (
      <button key={field.target} type="button" className={cn(listRow, className)} onClick={() => open(page, field)}>
        <span className="min-w-0 hyphens-auto wrap-anywhere">{t(field.name)}</span>
      </button>
    ));
  /** What was found below a page; without that, all pages there while one of the family is open. */
  const listedBelow = ({ page, below }: FoundPage): readonly FoundPage[] => {
    const family = page.below ?? [];
    if (below.length > 0 || (page !== shown && !family.includes(shown))) return below;
    return family.map((subpage) => ({ page: subpage, fields: [], below: [] }));
  };

  return (
    <aside
      data-slot="workspace-sidebar"
      className={cn(
        'flex w-[clamp(11rem,20vw,17rem)] shrink-0 flex-col border-e border-sidebar-border bg-sidebar text-sidebar-foreground',
        '@max-[32rem]/workspace:max-h-2/5 @max-[32rem]/workspace:w-full @max-[32rem]/workspace:border-e-0 @max-[32rem]/workspace:border-b',
      )}
    >
      <div className="title-bar px-4 @max-[32rem]/workspace:clear-corner">
        <Settings aria-hidden className="text-icon-muted" />
        <h2 className="truncate font-medium">{t('nav.settings')}</h2>
      </div>
      <nav
        ref={list}
        aria-label={t('nav.settings')}
        className="flex min-h-0 flex-1 flex-col gap-0.5 overflow-y-auto px-2 pb-3"
      >
        <div className="sticky top-0 z-10 bg-sidebar pt-3 pb-2.5">
          <SearchField
            label={t('preferences.search')}
            value={query}
            className="border-transparent bg-[color-mix(in_oklab,var(--foreground)_5%,transparent)]"
            onValueChange={setQuery}
            onKeyDown={(event) => {
              if (event.key === 'Escape') setQuery('');
              if (event.key === 'Enter' && !isImeComposing(event)) openFirstMatch();
            }}
          />
        </div>
        {found
          .filter(({ page }) => !page.atFoot)
          .map((one) => (
            <Fragment key={one.page.to}>
              {link(one.page, 'min-h-8 shrink-0')}
              {settings(one, secondRow)}
              {listedBelow(one).map((subpage) => (
                <Fragment key={subpage.page.to}>
                  {link(subpage.page, secondRow)}
                  {settings(subpage, thirdRow)}
                </Fragment>
              ))}
            </Fragment>
          ))}
        {found.length === 0 && (
          <output className="px-2 py-1 text-muted-foreground">{t('preferences.no_matches')}</output>
        )}
      </nav>
      <div className="grid gap-0.5 border-t border-sidebar-border p-2">
        {atFoot.map((page) => link(page, 'min-h-8 font-medium [&>svg]:text-primary-ink'))}
        <PageLink to={wayBack} className={cn(listRow, 'min-h-8')}>
          <ArrowLeft aria-hidden className="turns" />
          <span className="truncate">{t('preferences.back')}</span>
        </PageLink>
      </div>
    </aside>
  );
}
