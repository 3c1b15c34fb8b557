/*
 * Shows the folder for models and lets it be changed or set back to the default. Both buttons go
 * the same way: the host is asked for an authorization, and that alone is sent to the backend,
 * which answers with the state drawn here. Below the row come the notices that follow from that
 * state: a failure, a folder that is away, models left behind, a restart that is due.
 */
import { FolderOpen } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import * as modelSettingsRoutes from '#shared/wire/routes/model-settings.ts';
import { FolderPath } from './folder-path.tsx';

/** Where the backend keeps models. The page only carries the host's leave for a folder, never a path. */
export function ModelsDirectorySettings() {
  const { t } = useTranslation();
  const { remote } = useBackendStatus();
  // Undefined for a remote backend as well as without a bridge, and either way the buttons are not
  // drawn.
  const authorize = remote ? undefined : getBridge()?.files.authorizeModelsDirectory;
  const setting = useBackendSetting(queryKeys.modelsDirectory, {
    read: (asked) => apiJson(modelSettingsRoutes.folder, asked),
    // The flag goes to the host as it is: true asks for the way back to the default, false for a
    // folder to be chosen.
    async write(reset: boolean) {
      const granted = await authorize?.(reset);
      // Without a grant nothing is sent to the backend, and undefined tells the setting that there
      // is no new state.
      if (!granted) return undefined;
      const { authorization } = granted;
      return await apiJson(modelSettingsRoutes.changeFolder, { json: { authorization } });
    },
  });
  const { state: data, isPending, error, busy, failure } = setting;
  // The first that is filled wins: the folder that was set, then the one in use, then the default.
  // With || an empty string is passed over as well, which ?? would let through.
  const folder = data?.configured || data?.effective || data?.default;
  // A failed change is told before a failed read. A read error without a description gets the
  // general text, so it never goes unseen; an empty string means no callout. The retry appears
  // only for a read error, since it reads again and does not repeat a change.
  const trouble = failure?.reason ?? (error ? describeError(error) || t('common.error') : '');

  async function move(reset: boolean) {
    // Anything truthy from the change ends it here, and neither query is read again.
    if (await setting.change(reset)) return;
    // What a reset or an uninstall would take lies elsewhere now, too.
    for (const queryKey of [queryKeys.modelsDirectory, queryKeys.storageReport])
      void queryClient.invalidateQueries({ queryKey });
  }

  // The count of models left behind goes through Boolean because React would print a bare 0 on the
  // page.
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
      {trouble && (
        <Callout
          asRow
          tone="error"
          title={trouble}
          actions={error && <RetryButton onClick={() => readAgain(setting)} />}
        />
      )}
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
