/*
 * Puts together the body of the gate's screen from the current backend status. The status is
 * turned into a view of flags and a set of actions, and these decide which notices, settings and
 * buttons appear beneath the status block. The parts below receive the same status, view and
 * actions, so they agree within one drawing. Setup, installing and failed come from a single
 * stage, so their sections replace one another as the backend moves on.
 */
import { latePart } from '#page/components/late-part.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useRunningSeconds } from '#page/lib/hooks/use-running-seconds.ts';
import { setupStalled } from '#shared/utils/setup-stall.ts';
import { SetupDownloadNotice } from './download-notice.tsx';
import { gateHeading } from './gate-heading.ts';
import { gateView } from './gate-view.ts';
import { ExistingPythonSettings, RemoteBackendSettings } from './late-settings.ts';
import { Remedies } from './remedies.tsx';
import { SetupProgressCard } from './setup/progress-card.tsx';
import { SetupHelpLinks } from './setup/setup-help.tsx';
import { SetupLocation } from './setup/setup-location.tsx';
import { SetupCpuFallback, SetupStallNotice } from './setup/setup-support.tsx';
import { SetupUpdateNotice } from './setup/update-notice.tsx';
import { StatusBlock } from './status-block.tsx';
import { useGateActions } from './use-gate-actions.ts';

/**
 * Imported on demand, and drawn only when the studio has been open before.
 */
const StillRecording = latePart(
  async () => (await import('#page/features/transcriptions/recording/still-recording.tsx')).StillRecording,
);

/**
 * Drawn in the setup stage only, so other starts don't ask for this module.
 */
const SetupAnalyticsConsent = latePart(
  async () => (await import('#page/features/analytics/setup-analytics-consent.tsx')).SetupAnalyticsConsent,
);

/** What the backend's state comes to, and the ways on from there. */
export function GateContent({ returning }: { returning: boolean }) {
  const { t } = useTranslation();
  const status = useBackendStatus();
  const view = gateView(status);
  // Called once here and shared: cancelling in the progress card and disabling the folder choice
  // both follow the same restarting flag.
  const actions = useGateActions(status, returning);
  // The host counts from the start of a backend that has been running since.
  const seconds = useRunningSeconds(view.running, returning ? 0 : status.elapsedMs);
  // Serves twice, as the headline and as the label of the progress card.
  const heading = gateHeading(t, status);
  // A blocked setup offers a remote backend, but only unsupported_platform also hides the folder
  // choice; wrong_architecture keeps it. With folderFix, SetupLocation gets no onChange, though it
  // can still be reset.
  const { setup, setupFailed, installing, failed, blocked, stuck, folderFix } = view;
  const { restarting, choosing } = actions;
  return (
    <>
      <StatusBlock status={status} view={view} heading={heading} seconds={seconds} returning={returning} />
      {returning && <StillRecording />}
      {setup && <SetupUpdateNotice />}
      {setup && <SetupAnalyticsConsent analyticsDisabled={status.analyticsDisabled} />}
      {(blocked || status.diagnosis === 'auth_required') && <RemoteBackendSettings />}
      {installing && (
        // As high without words, so that what stands below doesn't jump.
        <div className="min-h-4">
          {status.setupPhase === 'installing_deps' && !setupStalled(status) && (
            <SetupDownloadNotice progress={status.setupProgress} />
          )}
          <SetupStallNotice status={status} />
        </div>
      )}
      {status.cpuSetupAvailable && (installing || setupFailed) && <SetupCpuFallback />}
      {installing && (
        <SetupProgressCard
          status={status}
          label={heading}
          seconds={seconds}
          cancelling={restarting}
          onCancel={actions.restart}
        />
      )}
      {setup && blocked !== 'unsupported_platform' && (
        <SetupLocation
          status={status}
          disabled={restarting || choosing || stuck}
          onChange={folderFix ? undefined : actions.chooseSetupFolder}
          onReset={actions.useDefaultFolder}
        />
      )}
      {failed && !status.remote && <ExistingPythonSettings onlyWhenSelected />}
      <Remedies status={status} view={view} actions={actions} />
      {(setup || installing || failed) && <SetupHelpLinks status={status} view={view} />}
    </>
  );
}
