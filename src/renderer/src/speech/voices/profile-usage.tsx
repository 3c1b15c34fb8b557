import { joinFacts } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { SavedDubList } from '#page/components/dubbing/saved-dub-list.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';

/** Where a saved voice speaks, so that nobody changes it without knowing. */
export function ProfileUsagePanel({ id }: { id: string }) {
  const { t } = useTranslation();
  const { data, error, refetch } = useQuery({
    queryKey: queryKeys.profileUsage(id),
    queryFn: ({ signal }) => apiJson(profileRoutes.usage, { path: { id }, signal }),
  });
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
  if (takes === 0 && projects.length === 0) return null;
  const counts = [
    t('voice_profile.synth_clips', { count: takes }),
    t('voice_profile.projects_count', { count: projects.length }),
    t('voice_profile.dubbed_segments', { count: lines }),
  ];
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-1 border-t py-3">
      <h3 className="font-medium">{t('voice_profile.used_title')}</h3>
      <p className="text-muted-foreground">{joinFacts(counts)}</p>
      <div className="-mx-2">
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
