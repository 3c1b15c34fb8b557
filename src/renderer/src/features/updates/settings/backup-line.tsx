/*
 * Shows one line in the update settings about the database backup. Two sources meet here: whether
 * the backend can be reached, and the backup query. An unreachable backend takes precedence over a
 * failed query, so the reader sees the cause and no retry that could not succeed.
 */
import { Shield } from 'lucide-react';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDatabaseBackup } from '#page/lib/backend/database-backup.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { LoadFailure } from './load-failure.tsx';

/** Whether there is a copy of the data from before the last update. */
export function BackupLine() {
  const { t, i18n } = useTranslation();
  const reachable = useBackendReachable();
  const { data, isError, isLoading, refetch } = useDatabaseBackup();
  // Undefined both before an answer has come and when no backup is available; textOf words the two
  // alike, but the paragraph is held back while a reachable backend is still loading.
  const latest = data?.available ? data.latest : undefined;

  // The order matters: without a backend, a missing backup says nothing about whether one exists.
  // created_at counts seconds while Date takes milliseconds, so 1700000000 becomes 1700000000000.
  function textOf(): string {
    if (!reachable) return t('updates.backup_needs_runtime');
    if (!latest) return t('updates.backup_none');
    return t('updates.backup_latest', {
      when: momentFormat(i18n.language).format(new Date(latest.created_at * 1000)),
    });
  }
  return (
    <SettingsSection title={t('updates.backup_line')} icon={<Shield />}>
      {reachable && isError && <LoadFailure title={t('updates.backup_load_error')} onRetry={refetch} />}
      {isLoading && <SettingsRowsSkeleton label={t('common.loading')} rows={1} rowHeight="2.75rem" />}
      {(!reachable || !(isError || isLoading)) && <p className="px-4 py-3">{textOf()}</p>}
    </SettingsSection>
  );
}
