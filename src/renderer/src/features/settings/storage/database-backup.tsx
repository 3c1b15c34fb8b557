import { useQuery } from '@tanstack/react-query';
import { HardDrive } from 'lucide-react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { FolderPath } from './folder-path.tsx';

interface DatabaseBackupState {
  available: boolean;
  /** `created_at` is in seconds. */
  latest?: { created_at: number; path: string; size_bytes: number };
}

/** The copy that the backend makes of its database before it changes the form of it. */
export function DatabaseBackup() {
  const { t, i18n } = useTranslation();
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: queryKeys.databaseBackup,
    queryFn: ({ signal }) => apiJson<DatabaseBackupState>('/api/settings/db-backup', { signal }),
    enabled: useBackendReachable(),
  });
  const latest = data?.available ? data.latest : undefined;
  return (
    <SettingsSection title={t('updates.backup_line')} icon={<HardDrive />}>
      {isError ? (
        <SettingsRetry onRetry={refetch} />
      ) : (
        <div className="flex min-h-14 items-center justify-between gap-4 px-4 py-3">
          {latest ? (
            <>
              <div className="min-w-0">
                <p className="font-medium">
                  {t('updates.backup_latest', {
                    when: momentFormat(i18n.language).format(new Date(latest.created_at * 1000)),
                  })}
                </p>
                <div className="text-xs text-muted-foreground">
                  <FolderPath path={latest.path} />
                </div>
              </div>
              <bdi className="shrink-0 tabular-nums">{fmtBytes(latest.size_bytes)}</bdi>
            </>
          ) : (
            <p className="text-muted-foreground">{t(isPending ? 'common.loading' : 'updates.backup_none')}</p>
          )}
        </div>
      )}
    </SettingsSection>
  );
}
