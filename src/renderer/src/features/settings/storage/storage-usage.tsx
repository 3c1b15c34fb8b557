/*
 * Shows the storage report as warnings, disk meters and category rows, and lets temporary files be
 * cleared after a question. Measuring again and clearing both go through the one run of
 * useOneAction, whose busy flag disables the buttons and whose failure shows the retry row. Both
 * end in refresh, which passes the new report to keepAnswer under the key that useStorageReport
 * reads.
 */
import { HardDrive } from 'lucide-react';
import { useState } from 'react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Meter } from '#page/components/ui/meter.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepAnswer, readAgain } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import * as storageRoutes from '#shared/wire/routes/storage.ts';
import type { StorageVolume } from '#shared/wire/storage.ts';
import { CategoryRow } from './category-row.tsx';
import { diskTone, measureAgain, useStorageReport, visibleStorageWarnings, warningText } from './storage-report.ts';

/** How full the disks are, and with what. */
export function StorageUsage() {
  const { t } = useTranslation();
  const { remote } = useBackendStatus();
  // isPending covers the wait for a first report and shows the skeleton; isFetching is also true
  // while a report already on screen is being read again, and then only holds back the refresh
  // button.
  const { data: report, isPending, isFetching, isError, refetch } = useStorageReport();
  const { busy, failure, run, dismiss } = useOneAction();
  // Set by a category's onClear, which deletes nothing yet: the request goes out only once the
  // question is confirmed.
  const [asksToClear, setAsksToClear] = useState(false);
  // Undefined means there is no result to tell. Zero is a result too, so the check below compares
  // with undefined instead of testing for truth.
  const [freed, setFreed] = useState<number>();

  const refresh = async () => keepAnswer(queryKeys.storageReport, await measureAgain());
  async function clearTemporaryFiles() {
    // Takes away the result of an earlier run, which would otherwise stand beside a new failure.
    setFreed(undefined);
    const cleared = await apiJson(storageRoutes.clearTemporary);
    // Reached only if the request went through. If it throws, the question stays open and can be
    // confirmed again.
    setAsksToClear(false);
    // Measured before the errors are looked at: even a partial clearing changes the figures, and
    // the throw below would skip this step.
    await refresh();
    // Files that were left behind count as a failure of the whole action, so freed stays undefined
    // and no success line appears, even if some bytes were freed.
    if (cleared.errors.length > 0) throw new Error(t('settings.storage_temp_left'));
    setFreed(cleared.freed_bytes);
  }

  return (
    <SettingsSection title={t('settings.storage_usage')} icon={<HardDrive />}>
      <div className="flex min-h-14 flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
        <p className="text-muted-foreground">{t(remote ? 'settings.storage_desc_remote' : 'settings.storage_desc')}</p>
        <Button variant="outline" disabled={busy || isFetching} onClick={() => void run(refresh)}>
          {t('settings.storage_refresh')}
        </Button>
      </div>
      {(isError || failure) && (
        <SettingsRetry reason={failure?.reason} onRetry={() => readAgain({ refetch, dismiss })} />
      )}
      {isPending && !isError && <SettingsRowsSkeleton label={t('common.loading')} rows={4} />}
      {visibleStorageWarnings(report?.warnings).map((warning) => (
        <Callout
          key={warning.kind + warning.path}
          asRow
          tone={warning.severity === 'critical' ? 'error' : 'warning'}
          title={warningText(t, warning)}
        />
      ))}
      {report?.volumes.map((volume) => (
        <DiskMeter key={volume.path} volume={volume} />
      ))}
      {report?.categories.map((category) => (
        <CategoryRow
          key={category.id}
          category={category}
          busy={busy}
          run={run}
          onClear={() => {
            // Asking again takes back the last result, so the question and an old success line
            // never stand together.
            setFreed(undefined);
            setAsksToClear(true);
          }}
        />
      ))}
      {asksToClear && (
        <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
          <p>{t('settings.storage_clear_temp_confirm')}</p>
          <div className="flex gap-2">
            <Button variant="outline" disabled={busy} onClick={() => setAsksToClear(false)}>
              {t('common.cancel')}
            </Button>
            <Button variant="destructive" disabled={busy} onClick={() => void run(clearTemporaryFiles)}>
              {t('common.confirm')}
            </Button>
          </div>
        </div>
      )}
      {freed !== undefined && (
        <output className="block px-4 py-3 text-xs text-muted-foreground">
          {t('settings.storage_temp_cleared', { freed: fmtBytes(freed) })}
        </output>
      )}
    </SettingsSection>
  );
}

function DiskMeter({ volume }: { volume: StorageVolume }) {
  const { t } = useTranslation();
  // The meter and its tone use the percentage as reported. It is not worked out from the bytes
  // here, so the two can differ slightly.
  const { path, used_percent, used_bytes, total_bytes, free_bytes } = volume;
  const total = fmtBytes(total_bytes);
  return (
    <div className="grid gap-1.5 px-4 py-3 [--meter-height:0.375rem]">
      <Meter
        label={<bdi className="font-medium">{path}</bdi>}
        value={used_percent}
        text={`${fmtBytes(used_bytes)} / ${total}`}
        tone={diskTone(used_percent)}
      />
      <p className="text-xs text-muted-foreground tabular-nums">
        {t('settings.storage_volume_free', { free: fmtBytes(free_bytes), total })}
      </p>
    </div>
  );
}
