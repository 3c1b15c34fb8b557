import type { BatchJob } from '#shared/wire/batch.ts';
import { Disclosure } from '#page/components/disclosure.tsx';
import { FailureAction } from '#page/components/failure/failure-action.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { generationFailureMessage } from '#page/lib/failure/messages.ts';

/** Why a job failed: in the interface's own words where it has some, else plainly in those of the backend. */
export function BatchJobFailure({ job }: { job: BatchJob }) {
  const { t } = useTranslation();
  if (!job.error) return null;
  const known = generationFailureMessage(job);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
      {known && (
        <div role="alert" className="flex flex-wrap items-center gap-2">
          <span className="text-destructive-foreground">{known}</span>
          <FailureAction topic={job.docs_topic} />
        </div>
      )}
      <Disclosure label={t('common.more_info')} defaultOpen={!known}>
        <p dir="auto" className="pt-1 text-muted-foreground wrap-anywhere whitespace-pre-wrap">
          {job.error}
        </p>
      </Disclosure>
    </div>
  );
}
