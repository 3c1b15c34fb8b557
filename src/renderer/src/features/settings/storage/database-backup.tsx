/*
 * Shows the latest database copy with its time, folder and size, all taken from one query. An
 * error is looked at first and puts a retry in place of the whole row. Without a copy to show, the
 * same line says either that the answer is still awaited or that there is none.
 */
import { HardDrive } from 'lucide-react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDatabaseBackup } from '#page/lib/backend/database-backup.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { FolderPath } from './folder-path.tsx';

/** The copy that the backend makes of its database before it changes the form of it. */
export function DatabaseBackup() {
  const { t, i18n } = useTranslation();
  const { data, isPending, isError, refetch } = useDatabaseBackup();
  // Undefined both before the first answer and when no copy is available; only isPending tells the
  // two apart below. Its created_at counts seconds while Date wants milliseconds, hence the
  // factor: 1,700,000,000 becomes 1,700,000,000,000.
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
