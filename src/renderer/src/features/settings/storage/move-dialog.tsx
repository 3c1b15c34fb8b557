/*
 * Asks before the data folder is moved, starts the move and follows it to its end. The plan lies
 * in session storage for as long as the move runs, so that a page loaded meanwhile can mount the
 * same dialog as already begun and take up the wait. Stages and shares arrive through a
 * subscription to the host, apart from the call whose promise tells the result. Success and
 * failure both end in toasts, after which the stored plan is dropped and the dialog closed.
 */
import { ArrowDown } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Progress } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { toast } from '#page/lib/toast.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';
import type { RelocationPlan, RelocationStage } from '#shared/wire/maintenance.ts';
import { FolderPath } from './folder-path.tsx';
import { relocationError } from './relocation-error.ts';
import { WorkDialog } from './work-dialog.tsx';

/**
 * An entry under this key means that a move was begun and its end has not been told yet.
 */
const KEY = 'ondrelle.data-move';

/** A move outlasts the page that has begun it: the one that is loaded next goes on showing it, and says how it ended. */
export function MoveGoesOn() {
  // Read once, when the component mounts. A missing entry is parsed as the text null, so nothing
  // is drawn.
  const [plan, setPlan] = useState(() => JSON.parse(sessionStorage.getItem(KEY) ?? 'null') as RelocationPlan | null);
  return plan && <MoveDialog plan={plan} begun onClose={() => setPlan(null)} />;
}

interface Progressed {
  stage: RelocationStage;
  /**
   * From 0 to 1. A share of 0.427 fills the bar to 42.7 and is written as 42 percent, rounded
   * down, so 100 is not shown early. Without a share the bar gets null and shows no amount.
   */
  share?: number | undefined;
}
const BEGINNING: Progressed = { stage: 'stopping' };

interface MoveDialogProps {
  plan: RelocationPlan;
  /** An earlier page has begun it. */
  begun?: boolean;
  onClose: () => void;
}

export function MoveDialog({ plan, begun = false, onClose }: MoveDialogProps) {
  const { t } = useTranslation();
  // Undefined until the move is confirmed. The busy state is derived from it, so setting any
  // progress also locks the dialog.
  const [progress, setProgress] = useState<Progressed | undefined>(begun ? BEGINNING : undefined);
  const busy = progress !== undefined;

  // What the subscription returns is handed to React as the cleanup of the effect.
  useEffect(() => getBridge()?.maintenance.onRelocationProgress((stage, share) => setProgress({ stage, share })), []);

  async function follow() {
    try {
      // A later page calls this with the same authorization as the page that began the move, and
      // gets the result or the error in its place.
      const result = await getBridge()!.maintenance.relocateDataDirectory(plan.authorization);
      // Both are marked stale and waited for before the success is told, so the page behind the
      // toast does not still name the old folder.
      await Promise.all(
        [queryKeys.storageReport, queryKeys.systemInfo].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      );
      toast.success(t('settings.data_move_done', { path: result.path }));
      // The move has succeeded here, but the old folder is still there. The notice stays until it
      // is closed and says whether the source was changed meanwhile or is merely a leftover copy.
      if (!result.removed_source) {
        const why = result.source_changed
          ? t('settings.data_move_old_changed', { path: plan.source })
          : t('settings.data_move_old_copy');
        toast.warning(why, { duration: 0 });
      }
    } catch (error) {
      // After a new start of the host nobody knows of it any more, and everything is settled.
      const forgotten = begun && reasonOf(error)?.kind === 'invalid_authorization';
      if (!forgotten) toast.error(relocationError(t, error), { duration: 0 });
    }
    // Reached after success and failure alike, as the catch throws nothing on. If the entry
    // stayed, the next page would take up a move that is over.
    sessionStorage.removeItem(KEY);
    // The plan was good for one move, however that ended.
    onClose();
  }

  // The effect event sees the current props without being a dependency, so the effect runs on
  // mount and not at each render. For a dialog that was not begun it does nothing.
  const goOn = useEffectEvent(() => void (begun && follow()));
  useEffect(() => goOn(), []);

  return (
    <WorkDialog
      open
      keepsQueue
      busy={busy}
      onClose={onClose}
      title={t('settings.data_move_title')}
      description={t('settings.data_move_desc')}
      confirmLabel={t(busy ? 'settings.data_move_working' : 'settings.data_move_confirm')}
      onConfirm={() => {
        setProgress(BEGINNING);
        // Stored before the call goes out: a page that is reloaded right after it would otherwise
        // know nothing of the move.
        sessionStorage.setItem(KEY, JSON.stringify(plan));
        void follow();
      }}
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
              {inPercent(Math.floor(progress.share * 100))}
            </span>
          )}
        </Progress>
      )}
    </WorkDialog>
  );
}
