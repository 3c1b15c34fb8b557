/*
 * Shows a running install as a card: a download bar, the list of steps, and a disclosure with the
 * log, the elapsed time and the cancel button. The card takes the phase, the measured progress and
 * the last log line out of the status and hands them down, and the parts keep no state of their
 * own. Whether transfer figures are still fresh is judged by the clock while rendering, so a stale
 * rate goes away with the next render and not by a timer.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Check, Dot } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Card } from '#page/components/ui/card.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { figure } from '#page/lib/format/figure.ts';
import { formatEta } from '#page/lib/format/seconds.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';
import { formatSetupBytes } from '#shared/utils/setup-bytes.ts';
import type { BackendStatus, SetupPhase, SetupProgress } from '#shared/wire/backend.ts';
import { LogText } from '#page/components/log-text.tsx';

/**
 * The order is both what is shown and how progress is told: a step before the current index is
 * done, one after it is still to come. A new phase has to be put in at its place in time.
 */
const SETUP_PHASES: readonly SetupPhase[] = ['checking', 'downloading_uv', 'installing_deps', 'verifying'];

/** What was measured longer ago says nothing about now. */
const TRANSFER_FRESH_MS = 15_000;
/**
 * Without a time the figures count as stale. The limit itself is stale too: 14,999 ms passes,
 * 15,000 ms doesn't.
 */
const isFresh = ({ transferUpdatedAt: at }: SetupProgress): boolean =>
  at !== undefined && Date.now() - at < TRANSFER_FRESH_MS;

interface SetupProgressCardProps {
  status: BackendStatus;
  /** What goes on, in words, and for how long. */
  label: string;
  seconds: number;
  /**
   * Disables the cancel button and shows its spinner, so that onCancel isn't called again
   * meanwhile.
   */
  cancelling: boolean;
  onCancel: () => void;
}

/** How far the install is: what has arrived, which step it is at, and what the installer says. */
export function SetupProgressCard({ status, label, seconds, cancelling, onCancel }: SetupProgressCardProps) {
  const { t } = useTranslation();
  // Until the host names a phase, the list stands at its first step.
  const { setupPhase = 'checking', logTail } = status;
  // Progress counts in this one phase only. In the others it is dropped, so figures that are still
  // in the status bring up neither the bar nor a package count.
  const progress = setupPhase === 'installing_deps' ? status.setupProgress : undefined;
  return (
    <Card data-slot="setup-progress" className="gap-0 divide-y py-0">
      {progress && <Download progress={progress} label={label} />}
      <Steps phase={setupPhase} progress={progress} label={label} lastLine={logTail.at(-1)} />
      <Disclosure
        label={t('backend.details')}
        disabled={logTail.length === 0}
        className="px-4 pb-3"
        row={(line) => (
          <div className="flex items-center gap-3 px-4 py-2.5">
            <div className="-ms-2.5 me-auto">{line}</div>
            <span className="text-xs text-muted-foreground tabular-nums">{t('backend.elapsed', { seconds })}</span>
            <Button size="sm" variant="outline" disabled={cancelling} aria-busy={cancelling} onClick={onCancel}>
              {cancelling && <Spinner />}
              {t('common.cancel')}
            </Button>
          </div>
        )}
      >
        <LogText>{logTail.join('\n')}</LogText>
      </Disclosure>
    </Card>
  );
}

/**
 * formatSetupBytes settles the value, the decimals and the unit; the callback only puts them into
 * words.
 */
const shownBytes = (bytes: number) =>
  formatSetupBytes(bytes, (value, decimals, unit) => sizeIn(unit, figure(value, decimals)));

/** Nothing shows before anybody knows how much there is to download. */
function Download({ progress, label }: { progress: SetupProgress; label: string }) {
  const { t } = useTranslation();
  const {
    totalBytes: total,
    downloadedBytes: done = 0,
    downloadsComplete,
    bytesPerSecond: rate,
    etaSeconds,
  } = progress;
  // A total of 0 ends here as well, which keeps the division below from dividing by zero.
  if (!total) return null;
  // The total is an estimate, shown with "~", so more can arrive than expected: 1,200 of 1,000
  // bytes would be 120 and is held at 100. Once the downloads are complete, the figures no longer
  // matter.
  const percent = downloadsComplete ? 100 : Math.min(100, (done / total) * 100);
  const fresh = isFresh(progress);
  // A rate of 0 is left out, but 0 seconds remaining is kept, as that is compared with undefined.
  // Empty entries are filtered out before the rest is joined.
  const pace = [
    fresh && rate ? t('bootstrap.download_rate', { rate: shownBytes(rate) }) : '',
    fresh && etaSeconds !== undefined ? t('bootstrap.eta', { time: formatEta(etaSeconds) }) : '',
  ].filter(Boolean);
  // The bar rounds to the nearest number and the text rounds down, so that the text doesn't say
  // 100 too early: 99.6 gives 100 on the bar and 99 in words. When the downloads are complete, the
  // words go and the full bar stays.
  return (
    <div className="grid gap-2.5 p-4">
      <Progress aria-label={label} value={Math.round(percent)} />
      {!downloadsComplete && (
        <div className="flex flex-wrap items-baseline justify-between gap-x-4 text-xs text-muted-foreground tabular-nums">
          <p>
            <span className="text-base font-semibold text-foreground">{inPercent(Math.floor(percent))}</span>
            {' · '}
            <bdi dir="ltr">{`${shownBytes(done)} / ~${shownBytes(total)}`}</bdi>
          </p>
          <p>{joinFacts(pace)}</p>
        </div>
      )}
    </div>
  );
}

interface StepsProps {
  phase: SetupPhase;
  progress: SetupProgress | undefined;
  label: string;
  /**
   * Undefined while the log is empty.
   */
  lastLine: string | undefined;
}

function Steps({ phase, progress, label, lastLine }: StepsProps) {
  const { t } = useTranslation();
  const at = SETUP_PHASES.indexOf(phase);
  const { installedPackages, preparedPackages, resolvedPackages, activePackage, downloadsComplete } = progress ?? {};
  // The furthest count wins: installed, then prepared, then resolved. Only a missing one is passed
  // over, so 0 installed is taken even with 40 resolved, and a count of 0 is then not shown.
  const packages = installedPackages ?? preparedPackages ?? resolvedPackages;
  // A package still at work outranks the completed downloads.
  const installing = !activePackage && downloadsComplete;
  // Outside 'installing_deps' there is no progress, so this falls through to the last log line.
  // Package names and log lines are marked as English and set in monospace, unlike the translated
  // sentence.
  const activity = installing ? t('bootstrap.downloads_complete') : (activePackage ?? lastLine);
  return (
    <ol aria-label={label} className="grid gap-3 p-4">
      {SETUP_PHASES.map((step, index) => {
        const current = index === at;
        // Loses its closing "…" or "..." below unless the step is current, since only that one is
        // going on.
        const name = t(`bootstrap.${step}`);
        return (
          <li
            key={step}
            aria-current={current ? 'step' : undefined}
            className={cn('flex gap-3', current ? 'font-medium' : 'text-muted-foreground')}
          >
            <span aria-hidden className="grid size-4 place-items-center pt-1">
              {index < at && <Check className="text-success" />}
              {current && <Spinner className="text-icon-muted" />}
              {index > at && <Dot className="scale-200 text-icon-muted" />}
            </span>
            <div className="min-w-0 flex-1">
              <p>{current ? name : name.replace(/(?:…|\.\.\.)$/, '')}</p>
              {current && activity && (
                <p
                  aria-live="polite"
                  title={activity}
                  lang={installing ? undefined : 'en'}
                  className={cn('truncate text-xs font-normal text-muted-foreground', !installing && 'font-mono')}
                >
                  <bdi>{activity}</bdi>
                </p>
              )}
            </div>
            {current && Boolean(packages) && (
              <span className="text-xs font-normal text-muted-foreground tabular-nums">
                {t('bootstrap.dependencies_resolved', { count: packages! })}
              </span>
            )}
          </li>
        );
      })}
    </ol>
  );
}
