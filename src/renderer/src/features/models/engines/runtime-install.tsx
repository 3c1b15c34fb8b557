/*
 * Offers to install a native program and shows the progress or the failure of doing so. The state
 * and the actions come from useAudioCppRuntime. The button draws from the PackageInstall that it
 * is given, so it works for another runtime of that shape too.
 */
import { Download } from 'lucide-react';
import { PackageFailure } from '#page/components/models/package-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useAudioCppRuntime, type PackageInstall } from '#page/lib/engines/package-install.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';

export function RuntimeInstallButton({ runtime }: { runtime: PackageInstall }) {
  const { t } = useTranslation();
  // Without permission the button stays visible but disabled, and its title says why.
  const { running, allowed, percent, start } = runtime;
  return (
    <Button
      variant="outline"
      size="xs"
      disabled={running || !allowed}
      aria-busy={running}
      title={allowed ? undefined : t('engines.localInstallRequired')}
      className="tabular-nums"
      onClick={() => void start()}
    >
      {running ? <Spinner /> : <Download aria-hidden />}
      {running ? `${t('modelMaintenance.installing')} ${inPercent(percent)}` : t('modelMaintenance.install')}
    </Button>
  );
}

/** Installs the native program that some engines lack to run. */
export function AudioCppRuntimeInstall() {
  const { t } = useTranslation();
  const runtime = useAudioCppRuntime();
  const { status, installed, allowed, refusal } = runtime;
  // Nothing is drawn before the status is known. Support has to be denied outright to hide the
  // button; an undefined value still shows it.
  if (!status || installed || status.supported === false) return null;
  // Two failures share one place, and a refusal takes precedence over the error of a job. Only the
  // refusal can be dismissed here, through clearRefusal; a job's error is part of the status.
  const failed = refusal !== null || status.job?.state === 'error';
  return (
    <div className="grid justify-items-end gap-2 has-data-[slot=callout]:flex-1 @max-md/row:justify-items-start">
      <RuntimeInstallButton runtime={runtime} />
      {!allowed && <p className="text-xs text-muted-foreground">{t('engines.localInstallRequired')}</p>}
      {failed && (
        <PackageFailure
          detail={refusal ?? status.job?.error ?? undefined}
          topic={refusal ? null : status.job?.docs_topic}
          onDismiss={refusal === null ? undefined : runtime.clearRefusal}
        />
      )}
    </div>
  );
}
