import { ArrowDown, FolderOpen } from 'lucide-react';
import { useEffect, useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { toast } from '#page/lib/toast.ts';
import type { RelocationPlan, RelocationStage } from '#shared/wire/maintenance.ts';
import { FolderPath } from './folder-path.tsx';
import { relocationError } from './relocation-error.ts';
import { WorkDialog } from './work-dialog.tsx';

/** Where the backend keeps its data, and the way to another disk. */
export function DataDirectorySettings() {
  const { t } = useTranslation();
  const [choosing, setChoosing] = useState(false);
  const [plan, setPlan] = useState<RelocationPlan | null>(null);
  const maintenance = getBridge()?.maintenance;

  async function choose() {
    if (choosing || !maintenance) return;
    setChoosing(true);
    try {
      setPlan(await maintenance.chooseDataDirectory());
    } catch (error) {
      toast.error(relocationError(t, error));
    } finally {
      setChoosing(false);
    }
  }

  return (
    <>
      <SettingsRow
        id="data-directory"
        title={t('settings.data_directory')}
        description={
          <>
            <p>{t('settings.data_directory_desc')}</p>
            <DataDirectoryPath />
          </>
        }
      >
        {maintenance && (
          <Button variant="outline" disabled={choosing} onClick={() => void choose()}>
            <FolderOpen aria-hidden />
            {t('settings.data_move_choose')}
          </Button>
        )}
      </SettingsRow>
      {plan && <MoveDialog key={plan.authorization} plan={plan} onClose={() => setPlan(null)} />}
    </>
  );
}

function DataDirectoryPath() {
  const { t } = useTranslation();
  const { data, isError } = useSystemInfo();
  if (data?.data_dir) return <FolderPath path={data.data_dir} />;
  return <p>{t(isError ? 'common.unknown' : 'common.loading')}</p>;
}

function MoveDialog({ plan, onClose }: { plan: RelocationPlan; onClose: () => void }) {
  const { t } = useTranslation();
  const [progress, setProgress] = useState<{ stage: RelocationStage; share?: number | undefined }>();
  const busy = progress !== undefined;

  useEffect(() => getBridge()?.maintenance.onRelocationProgress((stage, share) => setProgress({ stage, share })), []);

  async function move() {
    setProgress({ stage: 'stopping' });
    try {
      const result = await getBridge()!.maintenance.relocateDataDirectory(plan.authorization);
      await Promise.all(
        [queryKeys.storageReport, queryKeys.systemInfo].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      );
      toast.success(t('settings.data_move_done', { path: result.path }));
      if (!result.removed_source) {
        const why = result.source_changed
          ? t('settings.data_move_old_changed', { path: plan.source })
          : t('settings.data_move_old_copy');
        toast.warning(why, { duration: 0 });
      }
    } catch (error) {
      toast.error(relocationError(t, error), { duration: 0 });
    }
    // The plan was good for one move, however that ended.
    onClose();
  }

  return (
    <WorkDialog
      open
      busy={busy}
      onClose={onClose}
      title={t('settings.data_move_title')}
      description={t('settings.data_move_desc')}
      confirmLabel={t(busy ? 'settings.data_move_working' : 'settings.data_move_confirm')}
      onConfirm={() => void move()}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-1 rounded-md border bg-card px-3 py-2.5 text-xs">
        <div className="text-muted-foreground">
          <FolderPath path={plan.source} />
        </div>
        <ArrowDown aria-hidden className="size-3.5 text-icon-muted" />
        <FolderPath path={plan.target} />
        <p className="mt-1 text-muted-foreground tabular-nums">
          {t('settings.data_move_summary', { size: fmtBytes(plan.size_bytes), count: plan.file_count })}
        </p>
      </div>
      {progress && (
        <Progress value={progress.share === undefined ? null : progress.share * 100}>
          <output className="min-w-0 flex-1">{t(`settings.data_move_stage_${progress.stage}`)}</output>
          {progress.share !== undefined && (
            <span aria-hidden className="text-muted-foreground tabular-nums">
              {Math.floor(progress.share * 100)} %
            </span>
          )}
        </Progress>
      )}
    </WorkDialog>
  );
}
