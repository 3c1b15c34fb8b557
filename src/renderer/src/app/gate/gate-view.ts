import type { Translate } from '#page/i18n/index.ts';
import { isBackendFailed } from '#page/lib/backend/stage.ts';
import { backendCauseAction, type BackendCauseAction } from '#page/lib/failure/backend-cause-action.ts';
import {
  classifyInstallFailure,
  failureGuidance,
  type FailureCause,
  type FailureHint,
} from '#shared/utils/install-failure.ts';
import type { BackendStatus, InstallFailureCode } from '#shared/wire/backend.ts';
import { isUnderWay } from './gate-heading.ts';

/** The host gives a name in place of this message, because what helps is a setting of the application's own. */
const PROXY_BYPASS_UNSUPPORTED = 'ONDRELLE_PROXY_BYPASS_UNSUPPORTED';

/** What a status comes to on the screen that stands before the studio. */
export interface GateView {
  setup: boolean;
  setupFailed: boolean;
  installing: boolean;
  failed: boolean;
  running: boolean;
  /** An earlier install can't be stopped: nothing can be started either. */
  stuck: boolean;
  /** Why no backend can be set up on this computer. */
  blocked: 'unsupported_platform' | 'wrong_architecture' | null;
  code: InstallFailureCode | null;
  cause: FailureCause | null;
  hints: readonly FailureHint[];
  action: BackendCauseAction;
  /** It ended without a reason: its message holds nothing but codes and output. */
  unexplained: boolean;
  /** Another folder solves a failed setup. */
  folderFix: boolean;
  restartOnCpu: boolean;
  /** What the backend and the host have said, for whoever wants to look closer. */
  log: string;
}

export function gateView(status: BackendStatus): GateView {
  const { stage, message, setupIssue, runtimePath, failure, exitCode, exitSignal, logTail } = status;
  const setup = stage === 'setup_required';
  const installing = stage === 'installing';
  const failed = isBackendFailed(stage);
  const setupFailed = setup && Boolean(message);

  const evidence = { stage, message, setupIssue, exitCode, signal: exitSignal };
  const code = failure?.code ?? (failed || setupFailed ? classifyInstallFailure(evidence) : null);
  const { smartAppControl, faultingModule } = failure ?? {};
  const { cause, hints } = code
    ? failureGuidance(code, { message, smartAppControl, faultingModule, exitCode, logLines: logTail })
    : { cause: null, hints: [] };
  const action = backendCauseAction(cause, Boolean(runtimePath));

  const unexplained = stage === 'crashed' && code === 'UNCLASSIFIED' && !cause;

  return {
    setup,
    setupFailed,
    installing,
    failed,
    running: isUnderWay(stage),
    stuck: setup && setupIssue === 'install_stuck',
    blocked:
      setup && (setupIssue === 'unsupported_platform' || setupIssue === 'wrong_architecture') ? setupIssue : null,
    code,
    cause,
    hints,
    action,
    unexplained,
    folderFix: setupFailed && Boolean(runtimePath) && (code === 'DISK_FULL' || action === 'choose_folder'),
    restartOnCpu: status.cpuRestartAvailable === true && hints.includes('backend.hint_gpu_driver_fault'),
    // A message that the screen itself doesn't show is still to be found.
    log: [cause || unexplained || status.diagnosis ? message : null, ...logTail].filter(Boolean).join('\n'),
  };
}

/** What went wrong in words, unless the heading or a known cause says it better. */
export function gateProblem(t: Translate, status: BackendStatus, view: GateView): string | null {
  const { setup, failed, cause, unexplained } = view;
  const {
    message,
    diagnosis,
    setupIssue,
    runtimeAway,
    runtimeRepairFailed,
    setupRequiredGib: gib = '',
    baseUrl,
    dataHeldBy: computer,
  } = status;
  if (computer) return t('backend.folder_held_hint', { computer });
  if (status.dataShared) return t('backend.folder_shared_hint');
  const away = status.dataAway ?? (setup ? runtimeAway : undefined);
  if (away) return t(status.dataReplaced ? 'backend.folder_replaced_hint' : 'backend.folder_away_hint', { path: away });
  if (diagnosis === 'remote_unreachable') return t('backend.remote_away_hint', { address: baseUrl });
  if (!message || diagnosis || !(setup || failed) || (cause && !setup)) return null;
  if (message === PROXY_BYPASS_UNSUPPORTED) return t('backend.proxy_bypass_help');
  if (unexplained) return t('backend.crashed_hint');
  if (!setup) return message;
  if (setupIssue === 'space') return t('backend.setup_space', { gib });
  if (setupIssue) return t(`backend.setup_${setupIssue}`);
  if (cause === 'missing_env' && runtimeRepairFailed) return t('backend.repair_failed');
  if (cause) return t('backend.setup_failed');
  // What nobody knows a remedy for is at least told in the host's own words.
  return runtimeRepairFailed ? `${t('backend.repair_failed')}\n${message}` : message;
}
