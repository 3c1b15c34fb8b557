import type { Translate } from '#page/i18n/index.ts';
import { formatBytes } from '#page/lib/format/bytes.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { formatEta } from '#page/lib/format/seconds.ts';
import { updateErrorTitleKey } from '#page/lib/updates/update-actions.ts';
import type { UpdateState } from '#shared/wire/updates.ts';

const UNSUPPORTED = {
  development: 'settings.updater_development',
  'package-manager': 'settings.updater_package_manager',
  'read-only-folder': 'settings.updater_read_only_folder',
  store: 'settings.updater_store',
  'no-update-config': 'settings.updater_no_config',
} as const;

/** How the update stands, in one line. */
export function updateHeadline(t: Translate, state: UpdateState): string {
  const { status, currentVersion, availableVersion: version = '', progress, unsupportedReason } = state;
  switch (status) {
    case 'available':
      return t('update.available', { version });
    case 'downloaded':
      return t(state.replaced ? 'update.available' : 'update.ready', { version });
    case 'downloading':
      return t('update.downloading', { pct: inPercent(progress) });
    case 'checking':
      return t('update.checking');
    case 'error':
      return t(updateErrorTitleKey(state), { version });
    case 'idle':
      return state.lastCheckedAt ? t('updates.up_to_date', { version: currentVersion }) : t('updates.not_checked');
    case 'unsupported':
      return t(unsupportedReason ? UNSUPPORTED[unsupportedReason] : 'settings.updater_desktop');
  }
}

/** How much has arrived, how fast, and how long it still takes; null while the size isn't known. */
export function downloadDetail(t: Translate, state: UpdateState): string | null {
  const { transferredBytes = 0, totalBytes, bytesPerSecond, etaSeconds } = state;
  if (!totalBytes) return null;
  return t('update.download_detail', {
    downloaded: formatBytes(transferredBytes),
    total: formatBytes(totalBytes),
    speed: bytesPerSecond ? formatBytes(bytesPerSecond) : '—',
    eta: etaSeconds === undefined ? '—' : formatEta(etaSeconds),
  });
}
