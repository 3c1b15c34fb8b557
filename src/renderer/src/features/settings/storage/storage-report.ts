/*
 * Fetches the backend's storage report and turns its figures into what the page shows: the
 * warnings, their wording and the tone of a disk's meter. useStorageReport shares one cached
 * answer, while measureAgain bypasses that cache and leaves storing its answer to the caller.
 */
import { useQuery } from '@tanstack/react-query';
import type { Translate } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import * as storageRoutes from '#shared/wire/routes/storage.ts';
import type { StorageWarning } from '#shared/wire/storage.ts';

/**
 * Five minutes: until then a component that mounts reuses the cached report.
 */
const FRESH_MS = 300_000;

export const useStorageReport = () =>
  useQuery({
    queryKey: queryKeys.storageReport,
    queryFn: ({ signal }) => apiJson(storageRoutes.report, { signal }),
    staleTime: FRESH_MS,
    enabled: useBackendReachable(),
  });

export const measureAgain = () => apiJson(storageRoutes.report, { query: { refresh: '1' } });

/** The disk that matters most speaks for all full ones; what could not be measured is told as well. */
export function visibleStorageWarnings(warnings: readonly StorageWarning[] = []): StorageWarning[] {
  const isFull = ({ kind }: StorageWarning) => kind === 'low_disk' || kind === 'volume_pressure';
  const full = warnings.filter(isFull);
  // A critical warning of either kind wins, then low_disk, then the first one left. Given a
  // volume_pressure and a low_disk warning, neither critical, low_disk is shown.
  const worst =
    full.find(({ severity }) => severity === 'critical') ?? full.find(({ kind }) => kind === 'low_disk') ?? full[0];
  return [...(worst ? [worst] : []), ...warnings.filter((warning) => !isFull(warning))];
}

export function warningText(t: Translate, { kind, severity, path, ...figures }: StorageWarning): string {
  const values = { path, free: figures.free_gb, min: figures.min_free_gb };
  if (kind === 'volume_pressure')
    return t('settings.storage_warn_pressure', { path, percent: inPercent(figures.used_percent) });
  if (kind !== 'low_disk') return t('settings.storage_warn_unreadable', { path });
  return severity === 'critical' ? t('settings.storage_warn_critical', values) : t('settings.storage_warn_low', values);
}

export function diskTone(usedPercent: number): 'normal' | 'warning' | 'error' {
  // Both limits are exclusive: 85 is still normal and 95 still a warning.
  if (usedPercent > 95) return 'error';
  return usedPercent > 85 ? 'warning' : 'normal';
}
