/*
 * Draws the history of takes as a list under a bar with a filter and a button that clears it. The
 * history query feeds everything: it is narrowed to the takes that are listed and pass the filter,
 * and each of those becomes a TakeRow. The rows hold no actions of their own but get callbacks,
 * which either change the stored history or hand the take to the workspaces. Deleting and clearing
 * withdraw the takes from the page only after the change has succeeded.
 */
import { History, Star, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import * as historyRoutes from '#shared/wire/routes/history.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { kindOfTake } from '../speech-kinds.ts';
import { useClearHistory, useDeleteHistoryItem, useToggleStarred } from '../takes/history-changes.ts';
import { useSelectedTake } from '../takes/take-memory.ts';
import { withdrawTake } from '../takes/withdraw-take.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';
import { DamageNotice } from './damage-notice.tsx';
import { KindFilter } from './kind-filter.tsx';
import { LibraryList } from './library-list.tsx';
import { ListState } from './list-state.tsx';
import { TakeRow } from './take-row.tsx';
import { useFocusKept } from './use-focus-kept.ts';

/** As much of a title as the narrowest list shows in any script. */
const beginning = ({ text }: HistoryTake) => displayTitle(text).replace(/\s+/g, ' ').slice(0, 16);

/** How several takes begin: those can be told apart only by when they were made. */
function repeatedBeginnings(takes: readonly HistoryTake[]): ReadonlySet<string> {
  // Collects each beginning as the filter below walks through the takes.
  const seen = new Set<string>();
  // The left size is read before add runs, so the two are equal just when the words were there
  // already. For beginnings A, B, A the pairs are 0 and 1, 1 and 2, 2 and 2: only the second A
  // passes, and the set returned holds A.
  return new Set(takes.map(beginning).filter((words) => seen.size === seen.add(words).size));
}

/**
 * Until the history has data, ListState stands for the list; Empty appears only once there is data
 * and nothing of it is shown, so loading is not mistaken for an empty history.
 */
export function RecentTakes({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const { t } = useTranslation();
  const history = useHistory();
  // A take stores only the id of its voice. The name is looked up here for each row, and stays
  // undefined while the voices load or when no saved voice has that id.
  const { data: voices } = useProfiles();
  const star = useToggleStarred();
  const remove = useDeleteHistoryItem();
  const clear = useClearHistory();
  const open = useSelectedTake();
  const { kinds, isListed, showTake, reuseTake } = useSpeechKinds();
  // Holds 'all', 'starred' or one of the kinds. Pressing the active choice again yields no next
  // value, which the handler ignores, so one choice stays in force.
  const [filter, setFilter] = useState('all');
  // The clear button and its dialog go by the whole history, not by the rows that the filter
  // leaves.
  const [clearing, setClearing] = useMomentary(false);

  // Needs the query's data as its second argument: a change of it is what makes the hook look
  // whether the focused row has gone.
  useFocusKept(scrollBox, history.data);

  const shown = (history.data ?? []).filter(
    (take) =>
      isListed(take) && (filter === 'all' || (filter === 'starred' ? take.starred : kindOfTake(take) === filter)),
  );
  // Counted among the shown rows only, so a take may gain or lose its second line when the filter
  // changes.
  const repeated = repeatedBeginnings(shown);

  const row = (take: HistoryTake) => (
    <TakeRow
      item={take}
      voice={voices?.find(({ id }) => id === take.profile_id)?.name}
      open={open?.id === take.id}
      dated={repeated.has(beginning(take))}
      onOpen={() => showTake(take)}
      onStar={() => star.mutate({ id: take.id, starred: !take.starred })}
      onReuse={() => reuseTake(take)}
      onDelete={() =>
        remove.mutate(take, {
          // Waits for success, so that a take which could not be deleted stays open and is not
          // announced as gone.
          onSuccess: () => {
            withdrawTake(take.id);
            announce(t('clone.history_deleted', { title: displayTitle(take.text) }));
          },
        })
      }
    />
  );

  return (
    <>
      <div className="@container sticky top-0 z-10 flex items-center justify-between bg-sidebar pb-2">
        <ToggleGroup
          size="sm"
          aria-label={t('clone.history_title')}
          value={[filter]}
          onValueChange={([next]) => next && setFilter(next)}
        >
          <ToggleGroupItem value="all">{t('clone.history_all')}</ToggleGroupItem>
          <KindFilter kinds={kinds} />
          <ToggleGroupItem value="starred" title={t('clone.history_starred')}>
            <Star aria-hidden />
            <span className="@max-[16rem]:sr-only">{t('clone.history_starred')}</span>
          </ToggleGroupItem>
        </ToggleGroup>
        {history.data && history.data.length > 0 && (
          <IconTool label={t('clone.history_clear')} size="icon-xs" onClick={() => setClearing(true)}>
            <Trash2 />
          </IconTool>
        )}
      </div>
      <DamageNotice list={historyRoutes.list} />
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
        onConfirm={() => clear.mutateAsync(history.data ?? []).then(() => withdrawTake())}
      />
    </>
  );
}
