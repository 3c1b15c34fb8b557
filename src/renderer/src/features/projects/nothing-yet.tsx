import { Empty } from '#page/components/ui/empty.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { materialRows } from '#page/lib/projects/library-kinds.ts';
import type { FilterProps } from './filter-panel.tsx';
import { KindButton } from './kind-button.tsx';
import { filterLabels } from './library-rows.ts';

/** Stands for a list without anything in it. Where there is no project at all, it leads to what else somebody has made. */
export function NothingYet({ filter, counts, onFilter }: FilterProps) {
  const { t } = useTranslation();
  const { icon: Icon } = filterLabels[filter];
  const made = filter === 'all' ? materialRows.filter((kind) => counts[kind] > 0) : [];
  return (
    <Empty icon={<Icon aria-hidden />}>
      {t('projects.empty')}
      {made.length > 0 && (
        <div className="flex flex-wrap justify-center gap-1 pt-2">
          {made.map((kind) => (
            <KindButton key={kind} kind={kind} count={counts[kind]} onChoose={onFilter} />
          ))}
        </div>
      )}
    </Empty>
  );
}
