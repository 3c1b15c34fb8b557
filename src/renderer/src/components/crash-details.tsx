/*
 * Shows the last crash from the backend status behind a disclosure: a short list of facts, the end
 * of the log, and a way to report it. Without a recorded crash it draws nothing. Opening the
 * disclosure also tells the backend that the crash has been seen.
 */
import { exactMomentFormat } from '#page/lib/format/formatters.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { describeExitCode } from '#shared/utils/native-exit.ts';
import type { CrashRecord } from '#shared/wire/backend.ts';
import { Disclosure } from './disclosure.tsx';
import { LogText } from './log-text.tsx';
import { ReportBug } from './report/report-bug.tsx';

/**
 * A signal wins over an exit code, and a dash stands where there is neither. The check is for
 * null, so an exit code of 0 is still described.
 */
const exitOf = ({ signal, exitCode, logTail }: CrashRecord): string =>
  signal ?? (exitCode === null ? '—' : describeExitCode(exitCode, 'unknown', logTail));

/** The last crash of the backend. Whoever opens it has taken note of it. */
export function CrashDetails() {
  const { t, i18n } = useTranslation();
  const { lastCrash } = useBackendStatus();
  if (!lastCrash) return null;
  const { acknowledged, timestamp, version, uptimeMs, logTail } = lastCrash;

  // Called on closing as well, hence the check of `open`; a crash already acknowledged isn't
  // reported again. Without a bridge the whole chain is skipped, and a failed call is ignored
  // because the details can be read regardless.
  const takeNote = (open: boolean) => {
    if (!open || acknowledged) return;
    getBridge()
      ?.backend.acknowledgeCrash()
      .catch(() => undefined);
  };
  // Pairs of label and value; the label is also the React key, so no two may be alike. Uptime is
  // rounded to whole seconds: 90,400 ms gives 90.
  const facts = [
    [t('crash.field_exit'), exitOf(lastCrash)],
    [t('crash.field_when'), exactMomentFormat(i18n.language).format(timestamp)],
    [t('crash.field_version'), version],
    [t('crash.field_uptime'), t('crash.uptime_value', { count: Math.round(uptimeMs / 1000) })],
  ];
  return (
    <Disclosure label={t('crash.view')} onOpenChange={takeNote}>
      <div className="grid gap-3 pt-2">
        <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1">
          {facts.map(([name, value]) => (
            <div key={name} className="contents">
              <dt className="text-muted-foreground">{name}</dt>
              <dd className="wrap-anywhere">
                <bdi>{value}</bdi>
              </dd>
            </div>
          ))}
        </dl>
        {logTail.length > 0 ? (
          <LogText>{logTail.join('\n')}</LogText>
        ) : (
          <p className="text-muted-foreground">{t('crash.no_stderr')}</p>
        )}
        <div className="flex flex-wrap items-center gap-2 empty:hidden">
          <ReportBug />
        </div>
      </div>
    </Disclosure>
  );
}
