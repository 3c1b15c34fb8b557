/*
 * Draws the buttons that get the backend going, one set for the setup step and one for a failure.
 * Neither component keeps state: what is offered follows from the status and the view, a click
 * goes to a callback in the actions, and the flags in the actions disable buttons while work is
 * under way. In the setup set the first case that matches decides, whereas the failure set adds up
 * separate conditions around a retry button that is there each time.
 */
import { FolderOpen } from 'lucide-react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import type { GateView } from './gate-view.ts';
import type { GateActions } from './use-gate-actions.ts';

export interface RemedyProps {
  status: BackendStatus;
  view: GateView;
  actions: GateActions;
}

export function SetupButtons({ status, view, actions }: RemedyProps) {
  const { t } = useTranslation();
  const { blocked, folderFix, setupFailed, stuck } = view;
  if (blocked === 'wrong_architecture') {
    // The repository may be missing. Then href gets that empty value itself, as reading its home
    // address would throw.
    const { repository } = outsideAddresses;
    return (
      <ExternalLink href={repository && `${repository.home}/releases/latest`} variant="default">
        {t('backend.download_apple_silicon')}
      </ExternalLink>
    );
  }
  // For the other reasons no button is offered. Past this point, blocked is known to be unset.
  if (blocked) return null;
  // Shared by the setup buttons below, so that no second action starts during a restart or a
  // folder choice. Only restarting is also announced as busy.
  const busy = actions.restarting || actions.choosing || stuck;
  // This goes before the setup buttons: retry here calls restart, not setUp. Starting empty is
  // left out for a custom runtime.
  if (status.runtimeAway) {
    return (
      <>
        <Button disabled={busy} aria-busy={actions.restarting} onClick={actions.restart}>
          {t('backend.retry')}
        </Button>
        {!status.runtimeCustom && (
          <Button variant="outline" disabled={busy} onClick={actions.startEmpty}>
            {t('backend.start_empty')}
          </Button>
        )}
      </>
    );
  }
  // With folderFix the label is never "resume", even after an interruption: if setupFailed is set
  // too, it reads "retry", in the outline style.
  const retry = (
    <Button
      variant={folderFix ? 'outline' : 'default'}
      disabled={busy}
      aria-busy={actions.restarting}
      onClick={actions.setUp}
    >
      {status.runtimeInterrupted && !folderFix
        ? t('common.resume')
        : setupFailed
          ? t('backend.retry')
          : t('backend.setup_required')}
    </Button>
  );
  if (!folderFix) return retry;
  return (
    <>
      <Button disabled={busy} onClick={actions.chooseSetupFolder}>
        <FolderOpen aria-hidden />
        {t('backend.choose_folder')}
      </Button>
      {retry}
    </>
  );
}

/**
 * Retry gets the default style only when nothing more specific leads. With the action
 * 'copy_diagnostics' and restartOnCpu set, for example, the CPU button leads and both copying and
 * retry are outlined.
 */
export function FailureButtons({ status, view, actions }: RemedyProps) {
  const { t } = useTranslation();
  const { action, restartOnCpu } = view;
  // Its key can be entered above, and the way back to this computer stands beside it.
  const asksForKey = status.diagnosis === 'auth_required';
  // An open folder choice holds back only the folder button. A restart disables the others too,
  // except for copying the diagnostics.
  const { restarting, choosing } = actions;
  return (
    <>
      {action === 'choose_folder' && (
        <Button disabled={restarting || choosing} onClick={actions.chooseFolderAndRestart}>
          <FolderOpen aria-hidden />
          {t('backend.choose_folder')}
        </Button>
      )}
      {restartOnCpu && (
        <Button disabled={restarting} onClick={() => void actions.restartOnCpu()}>
          {t('backend.restart_on_cpu')}
        </Button>
      )}
      {action === 'copy_diagnostics' && (
        <Button variant={restartOnCpu ? 'outline' : 'default'} onClick={() => void actions.copyDiagnostics()}>
          <span role="status">{actions.copied ? t('backend.diagnostics_copied') : t('backend.copy_diagnostics')}</span>
        </Button>
      )}
      <Button
        variant={action === 'retry' && !restartOnCpu && !asksForKey ? 'default' : 'outline'}
        disabled={restarting}
        aria-busy={restarting}
        onClick={actions.restart}
      >
        {restarting && <Spinner />}
        {t('backend.retry')}
      </Button>
      {status.dataAway && !status.dataPinned && (
        <Button variant="outline" disabled={restarting} onClick={() => void actions.leaveData()}>
          {t('backend.start_without_folder')}
        </Button>
      )}
      {status.remote && !asksForKey && (
        <Button variant="outline" disabled={restarting} onClick={actions.switchToLocal}>
          {t('settings.remote_backend_use_local')}
        </Button>
      )}
      {actions.cpuFailed && (
        <p role="alert" className="order-last basis-full text-destructive-foreground">
          {t('backend.restart_on_cpu_failed')}
        </p>
      )}
    </>
  );
}
