/*
 * Shows how much a voice is used and by what: counts first, then the page's own longform works,
 * then the dubs. One hook supplies both sides, a backend query and a list worked out in the page.
 * Failure, loading and no use at all are dealt with in that order, each by an early return, so the
 * drawing at the end can rely on complete data.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { SavedDubList } from '#page/components/dubbing/saved-dub-list.tsx';
import { StoryBusy } from '#page/components/dubbing/story-busy.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { projectKinds } from '#page/lib/projects/project-kinds.ts';
import { useVoiceUsage } from './use-voice-usage.ts';

/** Where a saved voice speaks, so that nobody changes it without knowing. */
export function ProfileUsagePanel({ id }: { id: string }) {
  const { t } = useTranslation();
  // The books don't wait for the query and may be there before it, but they are drawn only once it
  // has data.
  const { query, books } = useVoiceUsage(id);
  const { data, error, refetch } = query;
  // Only a failure with nothing to show takes the panel's place. If a later refetch fails, the
  // earlier data stay in view.
  if (error && !data)
    return (
      <SettingsActionError
        title={t('common.error')}
        detail={describeError(error)}
        action={
          <Button variant="outline" onClick={() => void refetch()}>
            {t('backend.retry')}
          </Button>
        }
      />
    );
  if (!data) return <output className="text-muted-foreground">{t('preferences.loading')}</output>;
  const { synth_total: takes, project_total_segments: lines, projects } = data;
  // The line count takes no part here. With 0 takes, no dubs and 1 book the section is still
  // drawn.
  if (takes === 0 && projects.length === 0 && books.length === 0) return null;
  // Dubs and books are counted together: 2 dubs and 1 book give 3 projects. The line count is the
  // backend's alone and leaves the books out.
  const counts = [
    t('voice_profile.synth_clips', { count: takes }),
    t('voice_profile.projects_count', { count: projects.length + books.length }),
    t('voice_profile.dubbed_segments', { count: lines }),
  ];
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-1 border-t py-3">
      <h3 className="font-medium">{t('voice_profile.used_title')}</h3>
      <p className="text-muted-foreground">{joinFacts(counts)}</p>
      {books.map(({ id: book, mode, name }) => {
        // The label is a translation key, not finished text, so it goes through t below.
        const { icon: Icon, label } = projectKinds[mode];
        return (
          <p key={book} className="flex items-center gap-2 py-1.5">
            <Icon aria-hidden className="text-icon-muted" />
            <span className="grid min-w-0 flex-1">
              <span dir="auto" title={name} className="truncate text-page-start">
                {name}
              </span>
              <span className="text-xs text-muted-foreground">{t(label)}</span>
            </span>
          </p>
        );
      })}
      <div className="-mx-2">
        {projects.length > 0 && <StoryBusy className="px-2 pb-2 text-xs" />}
        <SavedDubList
          dubs={projects.map(({ project_id, project_name, segment_count: count }) => ({
            id: project_id,
            name: project_name,
            detail: t('voice_profile.dubbed_segments', { count }),
          }))}
        />
      </div>
    </section>
  );
}
