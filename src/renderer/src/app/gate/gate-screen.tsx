import type { ReactNode } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { latePart } from '#page/components/late-part.tsx';
import { useRunningSeconds } from '#page/lib/hooks/use-running-seconds.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { appVersion } from '#page/lib/bridge.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { slots } from '../slots.tsx';
import { SetupDownloadNotice } from './download-notice.tsx';
import { gateHeading, gateView } from './gate-view.ts';
import { Remedies } from './remedies.tsx';
import { StatusBlock } from './status-block.tsx';
import { useGateActions } from './use-gate-actions.ts';

interface GateScreenProps {
  status: BackendStatus;
  /** The studio has been open before: the backend comes back, it doesn't start for the first time. */
  returning: boolean;
  repairDock: ReactNode;
}

const RemoteBackendSettings = latePart(
  async () => (await import('#page/features/remote-backend/remote-backend-settings.tsx')).RemoteBackendSettings,
);

/** Stands in the studio's place while there is no speech backend: what goes on, why, and what helps. */
export function GateScreen({ status, returning, repairDock }: GateScreenProps) {
  const { t } = useTranslation();
  const view = gateView(status);
  const actions = useGateActions(status);
  // The host counts from the start of a backend that has been running since.
  const seconds = useRunningSeconds(view.running, returning ? 0 : status.elapsedMs);
  const heading = gateHeading(t, status);
  const { setupCards: SetupCards, setupHelp: SetupHelp } = slots;
  const { setup, installing, failed, blocked } = view;
  return (
    <div data-slot="backend-gate" data-stage={status.stage} className="flex min-w-0 flex-1 flex-col bg-background">
      <header className="title-bar px-3.5">
        <BrandMark className="size-5" />
        <span className="text-base font-semibold">{t('app.name')}</span>
        <bdi className="text-xs text-muted-foreground">{t('app.version', { version: appVersion() })}</bdi>
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto grid w-[min(100%-2*var(--margin),40rem)] grid-cols-[minmax(0,1fr)] gap-5 pt-[clamp(1.5rem,9vh,5rem)] pb-6">
          <StatusBlock status={status} view={view} heading={heading} seconds={seconds} returning={returning} />
          {(blocked || status.diagnosis === 'auth_required') && <RemoteBackendSettings />}
          {status.setupPhase === 'installing_deps' && installing && (
            <SetupDownloadNotice progress={status.setupProgress} />
          )}
          <SetupCards
            status={status}
            heading={heading}
            seconds={seconds}
            busy={actions.restarting || actions.choosing || view.stuck}
            onCancel={actions.restart}
            onChooseFolder={view.folderFix ? undefined : actions.chooseSetupFolder}
          />
          <Remedies status={status} view={view} actions={actions} />
          {(setup || installing || failed) && <SetupHelp status={status} />}
        </div>
      </main>
      {repairDock}
    </div>
  );
}
