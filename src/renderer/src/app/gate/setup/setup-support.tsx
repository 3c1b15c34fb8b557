/*
 * Helps with an install that fails or stands still: it saves a log, measures the connection and
 * switches to the CPU build. Each button runs its call through its own useOneAction, which gives
 * the busy flag that disables it and the failure shown in the note beside it, so one action
 * doesn't block another. The stall notice contains the connection check; the log button and the
 * CPU fallback stand by themselves.
 */
import { useState } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { saveSetupLog } from '#page/lib/report/save-setup-log.ts';
import { setupStalled } from '#shared/utils/setup-stall.ts';
import type { BackendStatus, SetupConnectionResult } from '#shared/wire/backend.ts';

/** Keeps what the installer, the backend and this computer say, for whoever is asked for help. */
export function SetupLogButton({ failed = false }: { failed?: boolean }) {
  // A failure changes only the label; the same log is saved.
  const { t } = useTranslation();
  const { run, busy, failure } = useOneAction();
  return (
    <>
      <Button size="sm" variant="ghost" disabled={busy || !getBridge()} onClick={() => void run(saveSetupLog)}>
        {t(failed ? 'about.save_bundle' : 'setupHelp.download_log')}
      </Button>
      <FailureNote failure={failure} />
    </>
  );
}

function describeCheck(t: Translate, { status, host: name, bytesPerSecond = 0 }: SetupConnectionResult): string {
  // The result may come without a host, and the sentence needs a word in its place.
  const host = name ?? t('common.unknown');
  // The rate is given in units of 1,024 bytes: 1,536,000 bytes per second becomes 1,500. A missing
  // rate counts as 0.
  if (status === 'ok') return t('setupHelp.check_ok', { host, rate: Math.round(bytesPerSecond / 1024) });
  // A check that couldn't be made is told apart from one that failed; whatever else comes back
  // counts as failed.
  return status === 'unavailable' ? t('setupHelp.check_unavailable') : t('setupHelp.check_failed', { host });
}

/** Whether the server that the packages come from can be reached, and how fast it is. */
export function SetupConnectionCheck({ status }: { status: BackendStatus }) {
  const { t } = useTranslation();
  const { run, busy, failure } = useOneAction();
  const [result, setResult] = useState<SetupConnectionResult | null>(null);
  const backend = getBridge()?.backend;
  const { activePackage, downloadHost } = status.setupProgress ?? {};
  // There is something to measure only while a package is being fetched from a known host.
  // Otherwise the button is disabled and the line below says that no check is available.
  const measurable = Boolean(activePackage && downloadHost);
  const check = () => {
    // Clears the last answer first. If the new check fails, the old one would otherwise stand
    // beside the failure.
    setResult(null);
    // The backend is certain to be there, since the button is disabled without it.
    void run(async () => setResult(await backend!.checkSetupConnection()));
  };
  return (
    <div className="grid justify-items-start gap-1.5">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button size="sm" variant="outline" disabled={busy || !backend || !measurable} aria-busy={busy} onClick={check}>
          {busy && <Spinner />}
          {busy ? t('setupHelp.checking') : t('setupHelp.check_connection')}
        </Button>
        <output className="text-xs tabular-nums">{result && describeCheck(t, result)}</output>
        <FailureNote failure={failure} />
      </div>
      <p className="text-xs text-muted-foreground">
        {t(measurable ? 'setupHelp.check_hint' : 'setupHelp.check_unavailable')}
      </p>
    </div>
  );
}

/** For an install that has stood still for long. It goes on: what arrives late is as good. */
export function SetupStallNotice({ status }: { status: BackendStatus }) {
  const { t } = useTranslation();
  // Asked anew on each render, so the notice goes away by itself once the install no longer counts
  // as stalled.
  if (!setupStalled(status)) return null;
  return (
    <Callout tone="warning" title={t('setupHelp.title')}>
      <p>{t('setupHelp.stalled_hint')}</p>
      <div className="pt-2">
        <SetupConnectionCheck status={status} />
      </div>
    </Callout>
  );
}

/** The much smaller download, where the graphics card's one doesn't get through. */
export function SetupCpuFallback() {
  const { t } = useTranslation();
  const { run, busy, failure } = useOneAction();
  // Undefined without a bridge. The button is disabled then, which the assertion in its click
  // handler relies on.
  const backend = getBridge()?.backend;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Button
        size="sm"
        variant="outline"
        disabled={busy || !backend}
        aria-busy={busy}
        onClick={() => void run(() => backend!.setupRuntimeOnCpu())}
      >
        {busy && <Spinner />}
        {t('setupHelp.use_cpu')}
      </Button>
      <p className="text-xs text-muted-foreground">{t('setupHelp.use_cpu_hint')}</p>
      <FailureNote failure={failure} />
    </div>
  );
}
