import { useQuery } from '@tanstack/react-query';
import { X } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { readStoredList, writeStored } from '#page/lib/storage/stored-text.ts';
import { dismissedWith, recoveriesFor, type InterruptedRenderJob } from './recoveries.ts';

const DISMISSED_KEY = 'ondrelle.longform.dismissed-recoveries';

interface RenderRecoveryProps {
  mode: ProjectMode;
  /** Something is being spoken, here or in the other workspace. */
  active: boolean;
  disabled: boolean;
  disabledReason: string;
  onResume: (job: InterruptedRenderJob) => void;
}

/** Offers to go on with what was stopped or cut off. */
export function RenderRecovery({ mode, active, ...card }: RenderRecoveryProps) {
  const { t } = useTranslation();
  const [dismissed, setDismissed] = useState(() => readStoredList(DISMISSED_KEY));
  const reachable = useBackendReachable();
  const {
    data: jobs = [],
    isError,
    refetch,
  } = useQuery({
    queryKey: queryKeys.longformRecovery,
    async queryFn({ signal }) {
      const answer = await apiJson<{ jobs?: unknown } | null>('/audiobook/jobs', { signal }).catch(notJson);
      return usableEntries<InterruptedRenderJob>(answer?.jobs, 'job_id', 'type', 'title');
    },
    enabled: reachable,
  });
  useEffect(() => {
    if (!active && reachable) void refetch();
  }, [active, reachable, refetch]);
  if (active) return null;
  if (isError)
    return (
      <Callout
        tone="error"
        title={t('audiobook.recovery_load_failed')}
        actions={
          <Button variant="outline" size="xs" onClick={() => void refetch()}>
            {t('common.retry')}
          </Button>
        }
      />
    );
  const offers = recoveriesFor(mode, jobs, dismissed);
  if (offers.length === 0) return null;

  function dismiss(job: InterruptedRenderJob) {
    const next = dismissedWith(job, jobs, dismissed);
    writeStored(DISMISSED_KEY, JSON.stringify(next));
    setDismissed(next);
  }
  return (
    <div className="grid max-h-[24vh] grid-cols-[minmax(0,1fr)] gap-2 overflow-y-auto">
      {offers.map((job) => (
        <RecoveryCard key={job.job_id} mode={mode} job={job} onDismiss={() => dismiss(job)} {...card} />
      ))}
    </div>
  );
}

interface RecoveryCardProps extends Omit<RenderRecoveryProps, 'active'> {
  job: InterruptedRenderJob;
  onDismiss: () => void;
}

function RecoveryCard({ mode, job, disabled, disabledReason, onDismiss, onResume }: RecoveryCardProps) {
  const { t } = useTranslation();
  const id = useId();
  const { title, chapters_done: done, total_chapters: total } = job;
  return (
    <section aria-labelledby={id} className="grid grid-cols-[minmax(0,1fr)] gap-2 rounded-lg border bg-card p-3">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 id={id} className="font-medium">
            {t(`${mode}.recovery_title`)}
          </h3>
          <p dir="auto" className="truncate text-page-start">
            {title || t(`${mode}.untitled`)}
          </p>
          <p className="text-muted-foreground">{t('audiobook.recovery_progress', { done, total })}</p>
        </div>
        <IconTool label={t('common.dismiss')} size="icon-xs" onClick={onDismiss}>
          <X />
        </IconTool>
      </div>
      <Button
        variant="outline"
        className="w-full"
        disabled={disabled}
        title={disabled ? disabledReason : undefined}
        aria-describedby={disabled ? `${id}-reason` : undefined}
        onClick={() => onResume(job)}
      >
        {t('common.resume')}
      </Button>
      {disabled && (
        <p id={`${id}-reason`} className="text-xs text-muted-foreground">
          {disabledReason}
        </p>
      )}
    </section>
  );
}
