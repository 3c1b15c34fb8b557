/*
 * Shows how far the chapters have come: a bar with a headline, the time gone and left, the
 * percentage, the speed, a warning when work stalls, and the list of chapters. `renderStatus`
 * works out the figures from the session's fields and the current time, and the component puts
 * them into words. While the result is assembled, the bar is full and the percentage and the time
 * left are hidden. The parts whose figures change all the time are kept out of what screen readers
 * announce.
 */
import { Check, Circle, LoaderCircle, TriangleAlert, X, Zap, type LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { Progress } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { useNow } from '#page/lib/hooks/use-now.ts';
import type { RenderChapter } from '#page/lib/longform/draft.ts';
import type { LongformSessionState } from '#page/lib/longform/longform-session.ts';
import { formatDuration } from '#page/lib/format/seconds.ts';
import { renderStatus } from '#page/lib/longform/render-status.ts';
import { figure } from '#page/lib/format/figure.ts';

/**
 * Taken from the chapter type, so a status added there fails to compile here until the icons and
 * the outcome texts know it too.
 */
type Status = RenderChapter['status'];

/**
 * `failed` has no colour of its own: the icon takes the text colour of its row, which
 * `ChapterList` sets for failed chapters.
 */
const STATUS_ICONS: Record<Status, [icon: LucideIcon, look: string]> = {
  pending: [Circle, 'text-icon-muted'],
  rendering: [LoaderCircle, 'animate-spin text-primary-ink'],
  done: [Check, 'text-success'],
  cached: [Zap, 'text-icon-muted'],
  failed: [X, ''],
};

export function ChapterStatusIcon({ status }: { status: Status }) {
  const [Icon, look] = STATUS_ICONS[status];
  // The icon says nothing to screen readers. For cached and failed chapters, `ChapterList` puts
  // the outcome into words beside it.
  return <Icon aria-hidden data-status={status} className={cn('size-3.5', look)} />;
}

type GenerationProgressProps = Pick<
  LongformSessionState,
  'chapters' | 'stage' | 'progress' | 'startedAt' | 'lastActivityAt'
>;

/** How far the book is, and how long it may still take. */
export function GenerationProgress({ chapters, stage, progress, startedAt, lastActivityAt }: GenerationProgressProps) {
  const { t } = useTranslation();
  // `Date.now` is passed and not called, so React runs it once, on mounting. That gives a fixed
  // start for sessions without `startedAt`; a new time on each render would keep the elapsed time
  // from growing.
  const [shownAt] = useState(Date.now);
  const now = useNow();
  const assembling = stage === 'assembling';
  // Failed and cached chapters count as finished too. With done, failed, rendering and pending
  // this is 2, and the headline says 3 of 4. The cap in the headline matters once nothing is left,
  // when 4 finished would otherwise read as 5 of 4.
  const finished = chapters.filter(({ status }) => status !== 'pending' && status !== 'rendering').length;
  const status = renderStatus({
    stage,
    chapters,
    progress,
    startedAt: startedAt ?? shownAt,
    lastActivityAt,
    now,
  });
  // Rounded once, so that the bar, the printed figure and the test against 100 below agree: 99.6
  // counts as 100 in all three.
  const percent = Math.round(status.percent);
  const { etaS, rtf, stalledForS } = status;
  const headline = assembling
    ? t('audiobook.assembling')
    : t('audiobook.progress_summary', {
        current: Math.min(finished + 1, chapters.length),
        total: chapters.length,
      });
  // A known estimate comes first. Without one, the text about estimating needs progress and a
  // rounded percentage below 100. In other cases this is falsy, and the elapsed time stands alone
  // without its dot.
  const left =
    etaS !== null
      ? t('audiobook.eta', { time: formatDuration(etaS) })
      : progress && percent < 100 && t('audiobook.eta_estimating');

  // The row of figures also appears on a stall without any progress. The warning about the stall
  // is an alert of its own, so it is announced while the figures stay silent.
  return (
    // Read out is which chapter comes next, and nothing that changes all the time.
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2" role="status" aria-atomic={false}>
      <Progress value={assembling ? 100 : percent} aria-label={headline} className="gap-y-1.5">
        <span className="max-w-full truncate font-medium">{headline}</span>
        <span
          aria-live="off"
          className={cn(
            'text-end text-xs text-muted-foreground tabular-nums',
            // Where there is little room, only what says no figure is cut.
            etaS === null ? 'min-w-0 flex-1 truncate' : 'ms-auto',
          )}
        >
          {formatDuration(status.elapsedS)}
          {!assembling && left && ` · ${left}`}
        </span>
      </Progress>
      {!assembling && (progress !== null || stalledForS !== null) && (
        <p aria-live="off" className="flex justify-between text-xs text-muted-foreground tabular-nums">
          {inPercent(percent)}
          {rtf !== null && (
            <span title={t('audiobook.realtime_hint')}>{t('audiobook.realtime', { rate: figure(rtf, 2) })}</span>
          )}
        </p>
      )}
      {stalledForS !== null && (
        <p role="alert" className="flex items-start gap-1.5 text-warning-foreground">
          <TriangleAlert aria-hidden className="mt-0.5" />
          {t('audiobook.stalled', { time: formatDuration(stalledForS) })}
        </p>
      )}
      {chapters.length > 0 && <ChapterList chapters={chapters} />}
    </div>
  );
}

/**
 * Scrolls within itself, so a book of many chapters doesn't push the rest of the panel away.
 */
function ChapterList({ chapters }: { chapters: readonly RenderChapter[] }) {
  const { t } = useTranslation();
  return (
    <ol aria-live="off" className="max-h-36 overflow-y-auto">
      {chapters.map(({ title, status, error }, at) => {
        // An empty text means that no tag is drawn. For a failed chapter `filter(Boolean)` drops a
        // missing error, so the tag then stands without a trailing colon.
        const outcome = {
          cached: t('audiobook.cached_tag'),
          failed: [t('audiobook.failed_tag'), error].filter(Boolean).join(': '),
          pending: '',
          rendering: '',
          done: '',
        }[status];
        // A long error is cut off in the row, so the tooltip carries it whole. A chapter without a
        // title is named by its place counted from 1: index 0 becomes chapter 1.
        return (
          <li
            // oxlint-disable-next-line react/no-array-index-key -- a chapter is known by its place
            key={at}
            title={status === 'failed' ? error : undefined}
            className={cn(
              'flex min-h-7 items-center gap-2',
              status === 'failed' && 'text-destructive-foreground',
              status === 'rendering' && 'font-medium',
              status === 'pending' && 'text-muted-foreground',
            )}
          >
            <ChapterStatusIcon status={status} />
            <span dir="auto" className="truncate text-page-start">
              {title || t('audiobook.chapter_n', { n: at + 1 })}
            </span>
            {outcome && <span className="min-w-0 truncate text-xs font-normal">{`· ${outcome}`}</span>}
          </li>
        );
      })}
    </ol>
  );
}
