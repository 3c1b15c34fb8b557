import { History, Star, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import {
  useClearHistory,
  useDeleteHistoryItem,
  useHistory,
  useToggleStarred,
  type HistoryTake,
} from '#page/lib/takes/history.ts';
import { openTake, useSelectedTake } from '../takes/take-memory.ts';
import { useReuseTake } from '../takes/use-reuse-take.ts';
import { withdrawTake } from '../takes/withdraw-take.ts';
import { LibraryList } from './library-list.tsx';
import { ListState } from './list-state.tsx';
import { TakeRow } from './take-row.tsx';

type Filter = 'all' | 'starred';
const isFilter = (value: string | undefined): value is Filter => value === 'all' || value === 'starred';

export function RecentTakes({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  const history = useHistory();
  const star = useToggleStarred();
  const reuse = useReuseTake();
  const remove = useDeleteHistoryItem();
  const clear = useClearHistory();
  const open = useSelectedTake();
  const [filter, setFilter] = useState<Filter>('all');
  const [clearing, setClearing] = useState(false);

  // Conversions and the like are listed where they are made.
  const takes = history.data?.filter(({ mode }) => !mode || mode === 'clone') ?? [];
  const shown = filter === 'starred' ? takes.filter(({ starred }) => starred) : takes;

  const row = (take: HistoryTake) => (
    <TakeRow
      item={take}
      open={open?.id === take.id}
      onOpen={() => {
        openTake(take);
        runRendererTask('Open cloned take', () => navigate('/clone'));
      }}
      onStar={() => star.mutate({ id: take.id, starred: !take.starred })}
      onReuse={() => reuse(take)}
      onDelete={() => remove.mutate(take.id, { onSuccess: () => withdrawTake(take.id) })}
    />
  );

  return (
    <>
      <div className="sticky top-0 z-10 flex items-center justify-between bg-sidebar pb-2">
        <ToggleGroup
          size="sm"
          aria-label={t('clone.history_title')}
          value={[filter]}
          onValueChange={([next]) => isFilter(next) && setFilter(next)}
        >
          <ToggleGroupItem value="all">{t('clone.history_all')}</ToggleGroupItem>
          <ToggleGroupItem value="starred">
            <Star aria-hidden />
            {t('clone.history_starred')}
          </ToggleGroupItem>
        </ToggleGroup>
        {history.data && history.data.length > 0 && (
          <IconTool label={t('clone.history_clear')} size="icon-xs" onClick={() => setClearing(true)}>
            <Trash2 />
          </IconTool>
        )}
      </div>
      {!history.data && <ListState query={history} />}
      {history.data && shown.length === 0 && (
        <Empty icon={<History aria-hidden />}>
          <p>{t('clone.history_empty')}</p>
        </Empty>
      )}
      <LibraryList items={shown} scrollBox={scrollBox}>
        {row}
      </LibraryList>
      <ConfirmDialog
        open={clearing}
        onOpenChange={setClearing}
        title={t('clone.history_clear')}
        description={t('clone.history_clear_confirm')}
        confirmLabel={t('common.delete')}
        onConfirm={() => clear.mutateAsync().then(() => withdrawTake())}
      />
    </>
  );
}
