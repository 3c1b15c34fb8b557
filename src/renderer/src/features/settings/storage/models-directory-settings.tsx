import { useQuery } from '@tanstack/react-query';
import { FolderOpen } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable, useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import * as modelSettingsRoutes from '#shared/wire/routes/model-settings.ts';
import { FolderPath } from './folder-path.tsx';

/** Where the backend keeps models. The page only carries the host's leave for a folder, never a path. */
export function ModelsDirectorySettings() {
  const { t } = useTranslation();
  const { data, isPending, isError, error, refetch } = useQuery({
    queryKey: queryKeys.modelsDirectory,
    queryFn: ({ signal }) => apiJson(modelSettingsRoutes.folder, { signal }),
    enabled: useBackendReachable(),
  });
  const { run, busy, failure } = useOneAction();
  const { remote } = useBackendStatus();
  const authorize = remote ? undefined : getBridge()?.files.authorizeModelsDirectory;
  const folder = data?.configured || data?.effective || data?.default;
  const trouble = failure?.reason ?? (isError ? describeError(error) || t('common.error') : '');

  const move = (reset: boolean) =>
    run(async () => {
      const granted = await authorize?.(reset);
      if (!granted) return;
      const { authorization } = granted;
      const changed = await apiJson(modelSettingsRoutes.changeFolder, { json: { authorization } });
      queryClient.setQueryData(queryKeys.modelsDirectory, changed);
      // What a reset or an uninstall would take lies elsewhere now, too.
      void queryClient.invalidateQueries({ queryKey: queryKeys.storageReport });
      await queryClient.invalidateQueries({ queryKey: queryKeys.modelsDirectory });
    });

  return (
    <>
      <SettingsRow
        id="models-directory"
        title={t('settings.storage_cat_hf_cache')}
        description={
          <>
            <p>{t('settings.models_dir_desc')}</p>
            {folder ? <FolderPath path={folder} /> : isPending && <p>{t('common.loading')}</p>}
            {remote && <p>{t('settings.models_dir_remote')}</p>}
          </>
        }
      >
        {authorize && (
          <>
            <Button variant="ghost" disabled={busy || isPending || !data?.configured} onClick={() => void move(true)}>
              {t('preferences.reset')}
            </Button>
            <Button variant="outline" disabled={busy || isPending} onClick={() => void move(false)}>
              <FolderOpen aria-hidden />
              {t('settings.models_dir_choose')}
            </Button>
          </>
        )}
      </SettingsRow>
      {trouble && <Callout asRow tone="error" title={trouble} actions={isError && <RetryButton onClick={refetch} />} />}
      {data?.away && (
        <Callout asRow tone="warning" title={t('settings.models_dir_away')}>
          <p>{t('settings.models_dir_away_hint', { path: data.effective ?? '' })}</p>
        </Callout>
      )}
      {Boolean(data?.left_behind) && (
        <Callout asRow tone="warning" title={t('settings.models_dir_left', { count: data?.left_behind ?? 0 })}>
          <p>{t('settings.models_dir_left_hint', { path: data?.effective ?? '' })}</p>
        </Callout>
      )}
      {data?.restart_required && (
        <output className="block px-4 py-3 text-xs text-muted-foreground">
          {t('settings.compute_device_restart')}
        </output>
      )}
    </>
  );
}
