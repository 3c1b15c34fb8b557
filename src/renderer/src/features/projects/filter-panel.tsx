/*
 * Offers the library's filters in two shapes that take the same props: buttons in a sidebar, and a
 * select. Both are rendered from `FILTERS`, and CSS picks the one to show: the container query at
 * 40rem that hides the panel brings out the menu, so the two limits have to stay equal.
 */
import { Folder } from 'lucide-react';
import { Fragment } from 'react';
import { listRow } from '#page/components/ui/list-row.ts';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { materialRows, projectRows, type LibraryFilter } from '#page/lib/projects/library-kinds.ts';
import { filterLabels } from './library-rows.ts';

/**
 * The order here is the order on the page. The panel puts its group heading before the first of
 * `materialRows`, so those kinds have to stay together at the end.
 */
const FILTERS: readonly LibraryFilter[] = ['all', ...projectRows, ...materialRows];

export interface FilterProps {
  filter: LibraryFilter;
  /**
   * Needs a number for each filter, zero included, because both shapes print it without a
   * fallback.
   */
  counts: Record<LibraryFilter, number>;
  onFilter: (filter: LibraryFilter) => void;
}

/** The kinds of things there are, with how many of each. */
export function FilterPanel({ filter, counts, onFilter }: FilterProps) {
  const { t } = useTranslation();
  return (
    <div className="contents @max-[40rem]/workspace:hidden">
      <SecondarySidebar title={t('projects.title')} icon={<Folder aria-hidden />} variant="navigation">
        {FILTERS.map((one) => {
          const { label, icon: Icon } = filterLabels[one];
          return (
            <Fragment key={one}>
              {one === materialRows[0] && (
                <h3 className="px-2 pt-3 pb-1 text-xs text-muted-foreground">{t('projects.library_group')}</h3>
              )}
              <button type="button" className={listRow} aria-pressed={one === filter} onClick={() => onFilter(one)}>
                <Icon aria-hidden />
                <span className="truncate">{t(label)}</span>
                <span className="ms-auto text-xs font-normal text-muted-foreground tabular-nums">{counts[one]}</span>
              </button>
            </Fragment>
          );
        })}
      </SecondarySidebar>
    </div>
  );
}

/** Takes the panel's place where the page has no room for it. */
export function FilterMenu({ filter, counts, onFilter }: FilterProps) {
  // The select may report that nothing is chosen. `next &&` drops that, so `onFilter` gets a real
  // filter.
  const { t } = useTranslation();
  // The count goes into the text itself: a label `Exports` with a count of 4 reads `Exports (4)`.
  const items = FILTERS.map((value) => ({ value, label: `${t(filterLabels[value].label)} (${counts[value]})` }));
  return (
    <Select items={items} value={filter} onValueChange={(next) => next && onFilter(next)}>
      <SelectTrigger aria-label={t('projects.title')} className="hidden @max-[40rem]/workspace:flex">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        <SelectItems items={items} />
      </SelectContent>
    </Select>
  );
}
