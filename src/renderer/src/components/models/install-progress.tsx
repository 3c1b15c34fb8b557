/*
 * Renders one download at whatever stage it has reached. InstallProgress builds the title once,
 * then hands the view to one of three blocks: one for a failure, one for an end that is ready or
 * cancelled, and one for every stage left over. The blocks keep no state of the download
 * themselves; stage and figures come from the view, and the buttons call back to the owner.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Ban, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { formatInstallEta } from '#page/lib/format/wait.ts';
import { INSTALL_NEXT_STEP, type InstallView } from '#page/lib/models/install-view.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { RecoveryButton } from './recovery-button.tsx';
import { RetryButton } from '../retry-button.tsx';

interface InstallProgressProps {
  view: InstallView;
  /** The model's name, where it stands nowhere else. */
  name?: string | undefined;
  /**
   * Disables cancelling and retrying while true; a failure can still be dismissed.
   */
  busy?: boolean;
  /**
   * Each callback adds its button only when given, and only at a fitting stage: cancel while
   * running, retry after a failure or a cancellation, dismiss after a failure.
   */
  onCancel?: (() => void) | undefined;
  onRetry?: (() => void) | undefined;
  onDismiss?: (() => void) | undefined;
  className?: string;
}

/** Everything a person wants to know of one download, in its place. */
export function InstallProgress({ view, name, ...props }: InstallProgressProps) {
  const { t } = useTranslation();
  // The percentage needs both the downloading stage and a known pct. In each other case the stage
  // name completes the translation key, so 'finishing' reads modelInstall.finishing, and a new
  // stage needs a text of its own.
  const headline =
    view.stage === 'downloading' && view.pct !== null
      ? t('modelInstall.downloadingPct', { pct: inPercent(view.pct) })
      : t(`modelInstall.${view.stage}`);
  const title = name ? joinFacts([name, headline]) : headline;
  if (view.stage === 'failed') return <Failed {...props} view={view} title={title} />;
  if (view.stage === 'ready' || view.stage === 'cancelled') return <Ended {...props} view={view} title={title} />;
  return <Running {...props} view={view} title={title} />;
}

/**
 * The name is left out because the title already contains it by the time a block is chosen.
 */
type BlockProps = Omit<InstallProgressProps, 'name'> & { title: string };

/**
 * A problem of a known kind is explained in the body, and the raw detail becomes a tooltip on the
 * title. Without one, the reason follows the title after a dash and carries the detail as its
 * tooltip.
 */
function Failed({ view, title, busy, onRetry, onDismiss, className }: BlockProps) {
  const { t } = useTranslation();
  const { detail, problem, reason, recovery, retryAt } = view;
  return (
    <Callout
      tone="error"
      className={className}
      title={
        <>
          <span title={(problem && detail) ?? undefined}>{title}</span>
          {!problem && reason && (
            <span className="font-normal" title={detail ?? undefined}>
              {` — ${reason}`}
            </span>
          )}
        </>
      }
      actions={
        <>
          {onRetry && <RetryButton until={retryAt} disabled={busy} onClick={onRetry} />}
          <RecoveryButton recovery={recovery} />
          {onDismiss && (
            <Button size="xs" variant="ghost" onClick={onDismiss}>
              {t('common.dismiss')}
            </Button>
          )}
        </>
      }
    >
      {problem && <p>{t(INSTALL_NEXT_STEP[problem])}</p>}
    </Callout>
  );
}

/**
 * Ready and cancelled share this one line. Downloading again is offered only after a cancellation,
 * as a ready model has nothing left to fetch.
 */
function Ended({ view, title, busy, onRetry, className }: BlockProps) {
  const { t } = useTranslation();
  const ready = view.stage === 'ready';
  return (
    <div className={cn('flex items-center gap-2', className)}>
      {ready ? <CircleCheck aria-hidden className="text-success" /> : <Ban aria-hidden className="text-icon-muted" />}
      <output className="min-w-0 flex-1 truncate">{title}</output>
      {!ready && onRetry && (
        <Button size="xs" variant="outline" disabled={busy} onClick={onRetry}>
          {t('modelInstall.downloadAgain')}
        </Button>
      )}
    </div>
  );
}

/**
 * Builds the small figures beside the title: bytes, speed and time left. It calls useTranslation,
 * so it is a hook itself and has to be called unconditionally; outside the downloading stage it
 * returns null.
 */
function useFacts({ stage, bytesDone, totalBytes, rate, etaSeconds }: InstallView): ReactNode {
  const { t, i18n } = useTranslation();
  if (stage !== 'downloading') return null;
  const left = formatInstallEta(etaSeconds, i18n.language);
  // Unknown figures are passed as falsy values instead of text. Without a total the bytes done
  // stand alone, and only once they exceed 0, so a download that has just begun shows no empty
  // count.
  return joinFacts([
    totalBytes !== null
      ? t('modelInstall.bytes', { done: fmtBytes(bytesDone), total: fmtBytes(totalBytes) })
      : bytesDone > 0 && fmtBytes(bytesDone),
    rate !== null && t('modelInstall.speed', { rate: fmtBytes(rate) }),
    left && t('modelInstall.eta', { time: left }),
  ]);
}

function Running({ view, title, busy, onCancel, className }: BlockProps) {
  const { t } = useTranslation();
  const { stage, pct } = view;
  const facts = useFacts(view);
  // Finishing counts as unknown even with a pct, so a pct of 100 at that stage gives the bar null.
  // Other stages without a pct get a short fixed indicator of 8% instead.
  const known = pct !== null && stage !== 'finishing';
  return (
    <div className={cn('grid gap-2', className)}>
      <div className="flex min-h-6 items-center gap-2">
        {stage !== 'downloading' && <Spinner className="shrink-0 text-icon-muted" />}
        <div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-3">
          <output className="font-medium tabular-nums">{title}</output>
          {facts && <span className="text-xs text-muted-foreground tabular-nums">{facts}</span>}
        </div>
        {onCancel && (
          <Button
            size="xs"
            variant="outline"
            focusableWhenDisabled
            disabled={busy || stage === 'cancelling'}
            onClick={onFirstClick(onCancel)}
          >
            {t('common.cancel')}
          </Button>
        )}
      </div>
      <Progress
        aria-label={title}
        value={known ? pct : null}
        className={cn(
          stage === 'cancelling' && 'opacity-50',
          // A full bar would promise an end that nobody knows yet.
          !known && stage !== 'finishing' && '**:data-[slot=progress-indicator]:w-[8%]!',
        )}
      />
    </div>
  );
}
