/*
 * Offers a button that installs or repairs an engine's own package, and shows a failure beneath
 * it. Nearly everything on screen derives from what useEngineInstall returns; the only local state
 * is whether the person has dismissed the failure, and a new press clears that.
 */
import { Download } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngineInstall } from '#page/lib/engines/package-install.ts';
import { PackageFailure } from './package-failure.tsx';

interface EngineInstallProps {
  id: string;
  /** Shows only when there is something to mend, or a mending to follow. */
  repairOnly?: boolean;
  /** Starts what the engine needs besides; unless that works, the engine isn't installed either. */
  alongside?: (() => Promise<boolean>) | undefined;
}

/** Installs an engine that comes with a package of its own, and tells how that goes. */
export function EngineInstall({ id, repairOnly = false, alongside }: EngineInstallProps) {
  const { t } = useTranslation();
  const install = useEngineInstall(id, { watched: !repairOnly });
  const [dismissed, setDismissed] = useState(false);
  const { status, statusError, refusal, running, allowed } = install;
  // Compared with true, so a status that isn't there yet counts as nothing to repair.
  const repair = status?.repair_available === true;
  const jobFailed = status?.job?.state === 'failed';
  // With repairOnly, a job that runs, was refused or has failed keeps the block on screen even
  // when no repair is on offer, so its outcome can still be read.
  if (repairOnly && !repair && !running && !refusal && !jobFailed) return null;

  const failed = refusal !== null || statusError !== null || jobFailed;
  // A refusal outranks a status error, and both outrank the job. The job's error and remediation
  // are joined by a blank line, and an empty one is dropped, so no stray gap appears.
  const detail = refusal ?? statusError ?? [status?.job?.error, status?.job?.remediation].filter(Boolean).join('\n\n');
  // An installed engine keeps its button enabled while a repair is available.
  const nothingToDo = install.installed && !repair;

  async function start() {
    setDismissed(false);
    // The step alongside is awaited first, and when it yields false the package install never
    // starts. Without such a step the install starts at once.
    if (!alongside || (await alongside())) await install.start();
  }
  return (
    <div className="grid justify-items-end gap-2 has-data-[slot=callout]:flex-1 @max-md/row:justify-items-start">
      <Button
        variant="outline"
        size="xs"
        disabled={running || install.isPending || statusError !== null || nothingToDo || !allowed}
        aria-busy={running}
        onClick={() => void start()}
      >
        {running ? <Spinner /> : <Download aria-hidden />}
        {t(`modelMaintenance.${running ? 'installing' : repair ? 'repair' : 'install'}`)}
      </Button>
      {!allowed && <p className="text-xs text-muted-foreground">{t('engines.localInstallRequired')}</p>}
      {failed && !dismissed && (
        <PackageFailure
          detail={detail}
          topic={refusal || statusError ? null : status?.job?.docs_topic}
          onDismiss={() => setDismissed(true)}
        />
      )}
    </div>
  );
}
