import { latePart } from '#page/components/late-part.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useRunningSeconds } from '#page/lib/hooks/use-running-seconds.ts';
import { slots } from '../slots.tsx';
import { SetupDownloadNotice } from './download-notice.tsx';
import { gateHeading } from './gate-heading.ts';
import { gateView } from './gate-view.ts';
import { Remedies } from './remedies.tsx';
import { StatusBlock } from './status-block.tsx';
import { useGateActions } from './use-gate-actions.ts';

const RemoteBackendSettings = latePart(
  async () => (await import('#page/features/remote-backend/remote-backend-settings.tsx')).RemoteBackendSettings,
);

/** What the backend's state comes to, and the ways on from there. */
export function GateContent({ returning }: { returning: boolean }) {
  const { t } = useTranslation();
  const status = useBackendStatus();
  const view = gateView(status);
  const actions = useGateActions(status);
  // The host counts from the start of a backend that has been running since.
  const seconds = useRunningSeconds(view.running, returning ? 0 : status.elapsedMs);
  const heading = gateHeading(t, status);
  const { setupCards: SetupCards, setupHelp: SetupHelp } = slots;
  const { setup, installing, failed, blocked } = view;
  return (
    <>
      <StatusBlock status={status} view={view} heading={heading} seconds={seconds} returning={returning} />
      {(blocked || status.diagnosis === 'auth_required') && <RemoteBackendSettings />}
      {status.setupPhase === 'installing_deps' && installing && <SetupDownloadNotice progress={status.setupProgress} />}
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
    </>
  );
}
