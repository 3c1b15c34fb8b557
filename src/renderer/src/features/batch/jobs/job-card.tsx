/*
 * Draws one batch job as a list item with its status, progress, failure and the buttons its state
 * allows. Everything shown comes from the job passed in, and the only state kept here is the voice
 * picked for a retry. Cancel, delete and retry go through the actions from useJobActions, whose
 * busyId locks them on this card while an action runs for any job. The pending question before a
 * deletion is held by the parent, which passes asking down and hears of changes through onAsk.
 */
import {
  Activity,
  Circle,
  CircleAlert,
  CircleCheck,
  Clock,
  Download,
  Film,
  Languages,
  Square,
  Trash2,
} from 'lucide-react';
import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';
import type { BatchJob, BatchProgress, BatchStatus } from '#shared/wire/batch.ts';
import { SignedText } from '#page/components/signed-text.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Progress, ProgressLabel } from '#page/components/ui/progress.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { nameLanguages } from '#page/lib/languages/name-languages.ts';
import { BatchJobFailure } from './job-failure.tsx';
import { NextVoice } from './next-voice.tsx';
import { downloadDub, type useJobActions } from './use-job-actions.ts';

/**
 * Keyed by BatchStatus, so a status added to that type doesn't compile until it has an icon and a
 * tone here. The card destructures the entry at once and would throw on a status without one.
 */
const LOOKS: Readonly<Record<BatchStatus, { icon: LucideIcon; tone: string }>> = {
  queued: { icon: Circle, tone: 'text-icon-muted' },
  running: { icon: Activity, tone: 'animate-pulse text-primary-ink' },
  done: { icon: CircleCheck, tone: 'text-success' },
  failed: { icon: CircleAlert, tone: 'text-destructive-foreground' },
  cancelled: { icon: Square, tone: 'text-warning' },
};

interface BatchJobCardProps {
  job: BatchJob;
  /**
   * The list hands the same object to each card, so busyId may name a job other than this one.
   */
  actions: ReturnType<typeof useJobActions>;
  /** Its deletion waits for a word. */
  asking: boolean;
  /**
   * True opens the question before a deletion, false withdraws it.
   */
  onAsk: (asking: boolean) => void;
}

export function BatchJobCard({ job, actions, asking, onAsk }: BatchJobCardProps) {
  const { t, i18n } = useTranslation();
  const { icon: StatusIcon, tone } = LOOKS[job.status];
  const { started_at: begun, finished_at: ended } = job;
  // Only a done job with both stamps gets a run time. The difference can't fall below 0: from 1000
  // to 1075 gives 75, from 1000 to 990 gives 0. The markup tests against undefined rather than for
  // truth, so a run of 0 is still shown.
  const seconds = job.status === 'done' && begun && ended ? Math.max(0, ended - begun) : undefined;
  // The failure block is rendered whatever the status, because it returns nothing when the job has
  // no error. A done job that carries an error therefore shows it too.
  return (
    <li aria-label={job.filename} className="flex gap-3 border-b py-4">
      <Film aria-hidden className="mt-1 text-icon-muted" />
      <div className="grid min-w-0 flex-1 grid-cols-[minmax(0,1fr)] gap-3">
        <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2">
          <div className="grid min-w-40 flex-1 gap-0.5">
            <span dir="auto" title={job.filename} className="truncate text-base font-medium text-page-start">
              {job.filename}
            </span>
            <span className="flex flex-wrap items-center gap-1.5 text-xs text-muted-foreground [&_svg]:size-3.5">
              <StatusIcon aria-hidden className={tone} />
              <span className="text-foreground">{t(`batch.status_${job.status}`)}</span>
              <span aria-hidden>·</span>
              <Clock aria-hidden />
              {momentFormat(i18n.language).format(stampToMs(job.created_at) ?? 0)}
              {seconds !== undefined && (
                <>
                  <span aria-hidden>·</span>
                  {t('batch.completed_in', { duration: formatLength(seconds, { tight: true }) })}
                </>
              )}
            </span>
          </div>
          <span className="flex flex-wrap gap-1">
            {job.langs.map((code) => (
              <Badge key={code} variant="secondary" className="uppercase">
                {code}
              </Badge>
            ))}
          </span>
          <JobActions job={job} actions={actions} asking={asking} onAsk={onAsk} />
        </div>
        {job.progress && <JobProgress progress={job.progress} />}
        <BatchJobFailure job={job} />
      </div>
    </li>
  );
}

/**
 * The bar is held within 0 to 100, so a percent of 104 fills it to 100 and -3 leaves it empty. The
 * text at the end gets the percent as it came. The segment count needs a known current segment and
 * a total above zero: a current of 0 is shown, a total of 0 or none hides the count.
 */
function JobProgress({ progress }: { progress: BatchProgress }) {
  const { t } = useTranslation();
  const { stage, current_lang: language, current_segment: current, total_segments: total, percent } = progress;
  return (
    <Progress value={Math.min(100, Math.max(0, percent))} className="text-xs">
      <ProgressLabel className="flex-none">
        <SignedText text={t(`batch.stage_${stage === 'done' ? 'complete' : stage}`)} /> {language}
      </ProgressLabel>
      {current !== undefined && Boolean(total) && (
        <span className="text-muted-foreground">{t('batch.seg', { current, total: total! })}</span>
      )}
      <span className="ms-auto text-muted-foreground tabular-nums">{inPercent(percent)}</span>
    </Progress>
  );
}

/**
 * Picks one of three sets of buttons. A queued or running job can only be cancelled, and because
 * that test comes first, asking has no effect until the job has stopped. After that come either
 * the two answers to the question, or exports, retry and the button that asks. Retry is left out
 * for a done job.
 */
function JobActions({ job, actions, asking, onAsk }: BatchJobCardProps) {
  const { t } = useTranslation();
  const { busyId, cancel, remove } = actions;
  // Locked is true while an action runs for any job, isBusy only when it runs for this one. Other
  // cards thus have their buttons disabled without being marked as busy.
  const locked = busyId !== null;
  const isBusy = busyId === job.id;
  // The string is made of the two values that decide which set of buttons is drawn. When the
  // question opens on a failed job it goes from "failed false" to "failed true", so the hook gets
  // a new value just when the pressed button is replaced.
  const successor = useFocusOnSuccessor(`${job.status} ${asking}`);
  return (
    <div className="flex flex-wrap items-center justify-end gap-2" {...successor}>
      {job.status === 'queued' || job.status === 'running' ? (
        <Button variant="outline" disabled={locked} aria-busy={isBusy} onClick={() => void cancel(job)}>
          {t('batch.cancel')}
        </Button>
      ) : asking ? (
        <>
          <Button key="keep" variant="outline" onClick={() => onAsk(false)}>
            {t('common.cancel')}
          </Button>
          <Button
            key="delete"
            variant="destructive"
            disabled={locked}
            aria-busy={isBusy}
            onClick={() => void remove(job)}
          >
            {t('batch.delete')}
          </Button>
        </>
      ) : (
        <>
          <Downloads job={job} />
          {job.status !== 'done' && <Retry job={job} actions={actions} />}
          <IconTool key="ask" label={t('batch.delete')} className="flush-end" onClick={() => onAsk(true)}>
            <Trash2 />
          </IconTool>
        </>
      )}
    </div>
  );
}

/**
 * One export button for each language in outputs, and none when outputs is missing. The status
 * isn't tested here, so a failed or cancelled job still offers the languages it did finish.
 * Exports don't look at busyId and stay usable during other actions.
 */
function Downloads({ job }: { job: BatchJob }) {
  const { t } = useTranslation();
  return Object.keys(job.outputs ?? {}).map((code) => (
    <Button key={code} variant="outline" onClick={() => void downloadDub(job, code)}>
      <Download aria-hidden />
      {t('common.named', { action: t('dub.export'), name: code })}
    </Button>
  ));
}

function Retry({ job, actions: { busyId, retry } }: Pick<BatchJobCardProps, 'job' | 'actions'>) {
  const { t, i18n } = useTranslation();
  // Only an explicit false means waiting. A job without retry_ready counts as ready.
  const waits = job.retry_ready === false;
  // The second button retries without these languages. It is offered only if something would
  // remain: with langs es and fr and fr unreachable it appears, with fr alone it doesn't.
  const unreachable = job.unreachable_langs ?? [];
  // The button keeps the same handler when it reads "install", since retry itself fetches the
  // missing packs before it starts the job again. While the job waits, the loading label wins over
  // this one.
  const installs = !waits && job.setup_required?.kind === 'argos_packs';
  // Lives as long as this Retry is mounted. The retry action passes it on only when the job's
  // voice is gone, so for other jobs it stays empty and unused.
  const [voice, setVoice] = useState('');
  const locked = busyId !== null || waits;
  return (
    <>
      {job.voice_gone && <NextVoice value={voice} disabled={locked} onChange={setVoice} />}
      <Button
        variant={installs ? 'default' : 'outline'}
        disabled={locked}
        aria-busy={busyId === job.id}
        onClick={() => void retry(job, voice)}
      >
        {installs && <Languages aria-hidden />}
        {t(waits ? 'common.loading' : installs ? 'modelMaintenance.install' : 'common.retry')}
      </Button>
      {unreachable.length > 0 && job.langs.some((code) => !unreachable.includes(code)) && (
        <Button variant="outline" disabled={locked} onClick={() => void retry(job, voice, unreachable)}>
          {t('batch.leave_out', { languages: nameLanguages(unreachable, i18n.language) })}
        </Button>
      )}
    </>
  );
}
