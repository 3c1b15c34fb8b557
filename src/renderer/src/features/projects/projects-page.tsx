/*
 * Draws the library: filters, a search, a switch between lines and cards, the rows that are left,
 * and the dialogs for deleting and for packing a changed dub. Rows come from `useLibrary`, are
 * narrowed by `useFoundRows`, and `draw` turns a row into props whose callbacks lead back to
 * `useProjectActions` and `useDeletion`. Ticks are kept here as a set of keys, while the tools act
 * on `selected`, the ticked rows that are also found. The `locked` flag joins dubbing work,
 * deletion and project actions, and is handed to the tools and the rows alike; packing is passed
 * on separately as `packing`.
 */
import { LayoutGrid, List, SearchX } from 'lucide-react';
import { useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { StoryBusy } from '#page/components/dubbing/story-busy.tsx';
import { useDubProjectsLocked } from '#page/lib/dubbing/saved-dubs.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { useAddressedPart } from '#page/lib/pages/shown-path.ts';
import { addressedFilter, type LibraryFilter } from '#page/lib/projects/library-kinds.ts';
import { holdsWork } from '#page/lib/projects/open-project.ts';
import { ChangedDubQuestion } from './changed-dub-question.tsx';
import { DeleteDialog } from './delete-dialog.tsx';
import { FilterMenu, FilterPanel } from './filter-panel.tsx';
import { FoundElsewhere } from './found-elsewhere.tsx';
import { LibraryCard, LibraryLine, type LibraryItemProps } from './library-item.tsx';
import { LibraryCards, LibraryLines } from './library-list.tsx';
import { countRows, filterLabels, type LibraryRow } from './library-rows.ts';
import { NothingYet } from './nothing-yet.tsx';
import { ProjectHandoff } from './project-handoff.tsx';
import { SelectionTools } from './selection-tools.tsx';
import { useDeletion } from './use-deletion.ts';
import { useFoundRows, useLibrary } from './use-library.ts';
import { useProjectActions } from './use-project-actions.ts';

type View = 'list' | 'grid';

/**
 * One shared empty set, so clearing ticks that are still this very set leaves the state unchanged
 * and React has nothing to draw again.
 */
const NOTHING: ReadonlySet<string> = new Set();

/** Everything that somebody has made: found, opened, renamed, played and deleted in one place. */
export function ProjectsPage() {
  const { t } = useTranslation();
  const library = useLibrary();
  const { hash } = useAddressedPart();
  // The initializer runs at the first render alone: the address picks the filter to start with,
  // and a later change of the hash does not move it while the page stays mounted.
  const [filter, setFilter] = useState<LibraryFilter>(() => addressedFilter(hash));
  const [search, setSearch] = useState('');
  const [view, setView] = useState<View>('list');
  // Keys are kept instead of rows, because a refetch may bring new row objects for the same
  // entries. A key may stay here while its row is out of sight, so read `selected` to learn what a
  // tool will act on.
  const [ticked, setTicked] = useState(NOTHING);
  /** The open dub, which is about to be packed. */
  const [changed, setChanged] = useState<{ row: LibraryRow; open: boolean } | null>(null);
  // State instead of a plain ref: the column's element is set after the first render, and the rows
  // need another render to receive it as `scrollBox`.
  const [scrollBox, setScrollBox] = useScrollBox();
  const { found, elsewhere } = useFoundRows(library.rows, filter, search);
  const working = useDubProjectsLocked();
  // Called after the deletions have been awaited, so it filters the set as it is by then, not as
  // it was when the question was asked. Rows that failed keep their tick and can be tried again.
  const deletion = useDeletion((gone) => setTicked((before) => new Set([...before].filter((key) => !gone.has(key)))));
  // The order of these three lines matters: deletion is made first because its `busy` holds back
  // the actions, and the actions' own `busy` is then added to `locked`.
  const actions = useProjectActions(working || deletion.busy);
  const locked = working || deletion.busy || actions.busy;

  // Ticked rows in the order in which they are shown. With ticks on a and b and a search that
  // leaves b and c, this gives b alone, so a hidden row is never packed or deleted along with the
  // visible ones.
  const selected = ticked.size > 0 ? found.filter(({ key }) => ticked.has(key)) : [];
  // Set when exactly one row is ticked; the header can pack one project at a time.
  const only = selected.length === 1 ? selected[0] : undefined;
  // Rows without a project, such as a voice or a take, make this do nothing.
  const pack = ({ project, name }: LibraryRow) => project && actions.pack(project, name);
  const askToPack = (row: LibraryRow) => {
    // An unsaved dub goes through `ChangedDubQuestion` first, which calls `pack` itself. The row
    // is stored beside `open`, so closing the question merely turns the flag and its name stays in
    // place.
    if (row.unsaved) setChanged({ row, open: true });
    else pack(row);
  };
  const remove = (rows: readonly LibraryRow[]) => {
    // Takes away the open or rename question below a row before the deletion dialog comes up, so
    // the two never ask about the same row together.
    actions.ask(null);
    deletion.ask(rows);
  };
  // Builds a new set on each change, since React compares the state by identity and would not
  // notice a key added to the old one.
  const tick = (key: string, on: boolean) =>
    setTicked((before) => new Set(on ? [...before, key] : [...before].filter((other) => other !== key)));

  // Given to the list as its child function, which calls it for a row to be drawn. The question
  // shows below the row whose key was asked about, and needs a project: without one it stays null.
  const draw = (row: LibraryRow) => {
    const { key, name, project } = row;
    const { asked } = actions;
    const props: LibraryItemProps = {
      row,
      selected: ticked.has(key),
      selecting: selected.length > 0,
      locked,
      packing: actions.bundle.busy,
      question:
        project && asked?.key === key
          ? {
              name,
              kind: project.kind,
              to: asked.to,
              busy: actions.busy,
              locked,
              onOpen: () => void actions.open(project),
              onRename: (next) => void actions.rename(project, next),
              onCancel: () => actions.ask(null),
            }
          : null,
      onSelect: (on) => tick(key, on),
      onAsk: (to) => {
        // A project of a kind that holds no work is opened at once. Otherwise, and for every
        // renaming, the key is noted and the question appears on the next render.
        if (to === 'open' && project && !holdsWork(project.kind)) void actions.open(project);
        else actions.ask({ key, to });
      },
      onSave: () => void actions.saveDub(name),
      onBundle: () => askToPack(row),
      onDelete: () => remove([row]),
    };
    return view === 'grid' ? <LibraryCard {...props} /> : <LibraryLine {...props} />;
  };
  const choose = (next: LibraryFilter) => {
    // Ticks go with the old filter; if they stayed, coming back to it would bring up a selection
    // made long before.
    setFilter(next);
    setTicked(NOTHING);
  };
  const filters = { filter, counts: countRows(library.rows), onFilter: choose };
  const Rows = view === 'grid' ? LibraryCards : LibraryLines;
  // A failed action comes before a failed list. The banner can be dismissed in the first case
  // alone, as a list's error lasts until a retry succeeds.
  const failure = actions.failure ?? (library.error && describeError(library.error));
  // Trimmed for the messages, while the field keeps the spaces as typed. Blanks alone therefore
  // count as no search and lead to `NothingYet`, not to "no matches".
  const query = search.trim();

  return (
    <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col">
      <FilterPanel {...filters} />
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1 className="me-auto">{t('projects.title')}</h1>
          <ProjectHandoff
            selected={only?.project ? only.name : null}
            locked={locked}
            packing={actions.bundle.busy}
            onPack={() => only && askToPack(only)}
          />
        </WorkspaceHeader>
        <PageColumn width="wide" ref={setScrollBox}>
          <div className="flex flex-wrap items-center gap-3 pt-6">
            <FilterMenu {...filters} />
            <div className="min-w-48 flex-1">
              <SearchField
                label={t('projects.search_placeholder')}
                value={search}
                onValueChange={(text) => {
                  // Typing drops the ticks too, for the same reason as choosing a filter.
                  setSearch(text);
                  setTicked(NOTHING);
                }}
              />
            </div>
            <ToggleGroup value={[view]} onValueChange={([next]) => next && setView(next as View)}>
              <ToggleGroupItem value="grid" aria-label={t('projects.card_grid')} title={t('projects.card_grid')}>
                <LayoutGrid />
              </ToggleGroupItem>
              <ToggleGroupItem value="list" aria-label={t('projects.list')} title={t('projects.list')}>
                <List />
              </ToggleGroupItem>
            </ToggleGroup>
          </div>
          {found.length > 0 && <StoryBusy className="pt-3" />}
          <SelectionTools
            found={found}
            selected={selected}
            locked={locked}
            packing={actions.bundle.busy}
            deleted={deletion.deleted}
            onSelect={(rows) => setTicked(new Set(rows.map(({ key }) => key)))}
            onPack={askToPack}
            onDelete={remove}
          />
          <div ref={actions.bundle.place}>
            {actions.bundle.busy && (
              <output className="flex items-center gap-2 border-b px-2.5 py-2 text-muted-foreground">
                <Spinner />
                <span className="truncate">
                  {t('mobile.handoff.export')} · <bdi>{actions.bundle.name}</bdi>
                </span>
              </output>
            )}
            {failure && (
              <PipelineFailure
                className="my-3"
                fallback={failure}
                onDismiss={actions.failure ? actions.dismiss : undefined}
                action={
                  library.error && (
                    <RetryButton
                      size="sm"
                      onClick={() => {
                        // Clears a failed action as well, because it would otherwise go on
                        // covering the outcome of the lists that are fetched again.
                        actions.dismiss();
                        library.retry();
                      }}
                    />
                  )
                }
              />
            )}
          </div>
          {elsewhere.length > 0 && <FoundElsewhere kinds={elsewhere} onChoose={choose} />}
          {found.length > 0 && (
            // The kinds beside it leave it less than the page has.
            <div className="@container/workspace">
              <Rows rows={found} scrollBox={scrollBox}>
                {draw}
              </Rows>
            </div>
          )}
          {found.length === 0 && library.loading && library.rows.length === 0 && <Loading />}
          {found.length === 0 &&
            !library.loading &&
            (query ? (
              <Empty icon={<SearchX aria-hidden />}>
                {t('projects.no_matches_in', { query, place: t(filterLabels[filter].label) })}
              </Empty>
            ) : (
              <NothingYet {...filters} />
            ))}
          <div className="h-8" />
        </PageColumn>
      </div>
      <DeleteDialog deletion={deletion} locked={working} />
      {changed && (
        <ChangedDubQuestion
          name={changed.row.name}
          open={changed.open}
          onOpenChange={(open) => setChanged({ ...changed, open })}
          onPack={() => pack(changed.row)}
        />
      )}
    </div>
  );
}

/**
 * Stands in while no row has arrived and a list is still loading; once one list has brought rows,
 * they are shown without waiting for the others. The hidden text is there for screen readers, to
 * whom the grey bars say nothing.
 */
function Loading() {
  const { t } = useTranslation();
  return (
    <output className="grid gap-2 pt-3">
      <span className="sr-only">{t('common.loading')}</span>
      <Skeleton className="h-12" />
      <Skeleton className="h-12" />
      <Skeleton className="h-12" />
    </output>
  );
}
