/*
 * Shows why a job failed, and offers the full backend text behind a disclosure when the reason
 * says less or something else. A job without an error renders nothing. A done job may still carry
 * one, which then appears in the warning tone instead of the destructive one.
 */
import type { BatchJob } from '#shared/wire/batch.ts';
import { Disclosure } from '#page/components/disclosure.tsx';
import { FailureAction } from '#page/components/failure/failure-action.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { generationFailureMessage } from '#page/lib/failure/messages.ts';
import { nameLanguages } from '#page/lib/languages/name-languages.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/**
 * Tries three sources in turn: a known message for the job, then what the job lacks, then the
 * backend's own text. Unreachable languages and missing packs can both apply, and are then joined.
 */
function reasonOf(job: BatchJob, error: string, t: Translate, locale: string): string {
  const { unreachable_langs: unreachable, setup_required: setup } = job;
  const known = generationFailureMessage(job);
  if (known) return known;
  const lacks = joinSentences([
    !!unreachable?.length && t('batch.unreachable', { languages: nameLanguages(unreachable, locale) }),
    setup?.kind === 'argos_packs' && t('batch.not_installed', { languages: nameLanguages(setup.target_langs, locale) }),
  ]);
  // Trimming comes before the split, so a leading blank line can't become the reason: "\nBoom\nat
  // x" gives "Boom". Splitting always yields at least one piece, which is why the assertion holds.
  return lacks || error.trim().split('\n', 1)[0]!;
}

/** Why a job failed: in the interface's own words where it has some, else plainly in those of the backend. */
export function BatchJobFailure({ job }: { job: BatchJob }) {
  const { t, i18n } = useTranslation();
  const { error, status } = job;
  if (!error) return null;
  const reason = reasonOf(job, error, t, i18n.language);
  // The reason is compared with the trimmed error, so an error of a single line shown as it is
  // gets no disclosure repeating it.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
      <div role="alert" className="flex flex-wrap items-center gap-2">
        <span
          dir="auto"
          className={cn(
            'min-w-0 wrap-anywhere',
            status === 'done' ? 'text-warning-foreground' : 'text-destructive-foreground',
          )}
        >
          {reason}
        </span>
        <FailureAction topic={job.docs_topic} />
      </div>
      {reason !== error.trim() && (
        <Disclosure label={t('common.more_info')}>
          <p dir="auto" className="pt-1 text-page-start text-muted-foreground wrap-anywhere whitespace-pre-wrap">
            {error}
          </p>
        </Disclosure>
      )}
    </div>
  );
}
