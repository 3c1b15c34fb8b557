/*
 * Lists the saved dubs, newest first and narrowed by a search in their names, between the form
 * that saves the open dub and a link to the library page. On each render the fetched projects are
 * sorted, filtered and reduced to the rows that SavedDubList takes. The search text is the only
 * state kept here.
 */
import { Folder } from 'lucide-react';
import { useState } from 'react';
import { SavedDubList } from '#page/components/dubbing/saved-dub-list.tsx';
import { StoryBusy } from '#page/components/dubbing/story-busy.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { PanelBody } from '#page/components/workspace/panel-body.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubProjects } from '#page/lib/dubbing/saved-dubs.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { formatRelative, stampToMs } from '#page/lib/format/relative-time.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { DubProject } from '#shared/wire/projects.ts';
import { DubSaveProject } from './save-project.tsx';

/** So many are found at a glance. */
const SEARCH_ABOVE = 8;
const LIBRARY = '/projects';

/**
 * A stamp that gives no time counts as 0, so its dub goes to the end instead of upsetting the
 * order with NaN.
 */
const newestFirst = (one: DubProject, other: DubProject) =>
  (stampToMs(other.updated_at) ?? 0) - (stampToMs(one.updated_at) ?? 0);

/** The saved dubs, and the way to save the open one. `active`: they can be seen; out of sight none is opened. */
export function DubProjects({ active = true }: { active?: boolean }) {
  const { t, i18n } = useTranslation();
  const { hasPage } = usePages();
  // The error text needs both `isError` and no data: when a later fetch fails, the list that is
  // already there stays.
  const { data, isError } = useDubProjects();
  const hasJob = useDub(({ jobId }) => jobId !== null);
  const [search, setSearch] = useState('');
  // toSorted makes a copy, as the fetched array is shared through the query cache. While nothing
  // is fetched the list is empty, which is why the "empty" text below asks for `data` too.
  const projects = data?.toSorted(newestFirst) ?? [];
  // Spaces around the words don't count in matching or in the message, but the field keeps them,
  // or no space could be typed between two words.
  const query = search.trim();
  const matches = matcher(query);
  const found = projects.filter(({ name }) => matches(name));
  return (
    <PanelBody
      variant="library"
      className="flex flex-col gap-0.5"
      footer={
        hasPage(LIBRARY) && (
          <PageLink to={LIBRARY} className={listRow}>
            <Folder aria-hidden />
            {t('projects.title')}
          </PageLink>
        )
      }
    >
      {(hasJob || found.length > 0) && <StoryBusy className="px-2 pb-2 text-xs" />}
      <DubSaveProject />
      {projects.length > SEARCH_ABOVE && (
        <div className="px-2 pb-2">
          <SearchField label={t('preferences.search')} value={search} onValueChange={setSearch} />
        </div>
      )}
      {active && (
        <SavedDubList
          dubs={found.map(({ id, name, updated_at: changed }) => ({
            id,
            name,
            detail: formatRelative(changed, i18n.language),
          }))}
        />
      )}
      {data && found.length === 0 && (
        <p className="px-2 py-1 text-muted-foreground">
          {projects.length > 0 ? t('projects.no_matches', { query }) : t('projects.empty')}
        </p>
      )}
      {isError && !data && (
        <p role="alert" className="px-2 py-1 text-destructive-foreground">
          {t('common.error')}
        </p>
      )}
    </PanelBody>
  );
}
