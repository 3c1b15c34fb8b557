/*
 * Describes a failed stage as a structured record, in two steps. The first works at once from the
 * message, exit, logs and setup facts; the second asks the system for trust or fault facts, which
 * can be handed back as found for a fuller record. Both take the same facts and strip quoted
 * backend log lines from the message before they look for a refused program.
 */
import { collectFaultFacts, collectTrustFacts, programBasename } from '#main/diagnostics/install-doctor.ts';
import { windowsLoadBlock, withoutBackendLogEvidence } from '#shared/utils/backend-output.ts';
import { classifyInstallFailure, launchRefused, refusedProgram } from '#shared/utils/install-failure.ts';
import { isNativeFaultExit } from '#shared/utils/native-exit.ts';
import type { BackendFailure, FaultFacts, TrustFacts } from '#shared/wire/backend.ts';
import { readSmartAppControl } from './smart-app-control.ts';
import type { SetupFacts } from './setup-facts.ts';
import type { StageState } from './stage.ts';

const FAILURE_STAGES = new Set(['failed', 'crashed', 'port_in_use', 'unresponsive']);
/**
 * Case matters and only whole words match; of several in one message the first is taken.
 */
const ERROR_WORD = /\b(?:UNKNOWN|EPERM|EACCES|ENOENT|ENOSPC)\b/;

export interface FailureFacts extends StageState {
  exitCode?: number | null | undefined;
  exitSignal?: string | null | undefined;
  output: readonly string[];
  errors: readonly string[];
  elapsedMs: number;
  /** Whether this attempt came as far as a backend that answers. */
  hadWorked: boolean;
  customCommand: boolean;
  env: NodeJS.ProcessEnv;
  /** The last process of the host's own, for what the system recorded about its end. */
  process?: { pid: number | undefined; startedAt: number } | undefined;
  setup: SetupFacts;
}

/**
 * Setup being required is no failure in itself, only together with a message or an issue.
 */
const isFailure = ({ stage, message, setup }: FailureFacts) =>
  FAILURE_STAGES.has(stage) || (stage === 'setup_required' && Boolean(message || setup.setupIssue));

function programLocation(program: string, { customCommand, setup }: FailureFacts): BackendFailure['programLocation'] {
  if (customCommand) return 'custom';
  // Without a runtime path nothing can be placed in the runtime, and the answer is 'other'.
  return setup.runtimePath && program.startsWith(setup.runtimePath) ? 'runtime' : 'other';
}

/** What is known of the failure that this stage stands for; undefined when it stands for none. */
export function failureRecord(facts: FailureFacts, found: TrustFacts & FaultFacts = {}): BackendFailure | undefined {
  if (!isFailure(facts)) return undefined;
  const { message = '', exitCode, exitSignal, env, setup } = facts;
  // Without progress these are all undefined, and spreading undefined adds no field below. A count
  // of 0 bytes is left out as well, whereas an exit code of 0 or 0 GiB of free space is kept,
  // because those are tested by type or against undefined.
  const { downloadHost, downloadedBytes, stalled, stalledSeconds } = setup.setupProgress ?? {};
  const program = refusedProgram(withoutBackendLogEvidence(message));
  const errorCode = ERROR_WORD.exec(message)?.[0] as BackendFailure['errorCode'];
  return {
    code: classifyInstallFailure({
      ...found,
      stage: facts.stage,
      message,
      ...(setup.setupIssue && { setupIssue: setup.setupIssue }),
      ...(stalled && { stalled }),
      exitCode,
      signal: exitSignal,
      logLines: [...facts.output, ...facts.errors],
    }),
    stage: facts.stage,
    elapsedSeconds: Math.round(facts.elapsedMs / 1000),
    ...(facts.hadWorked && { hadWorked: true as const }),
    ...(facts.stage === 'setup_required' && setup.setupPhase && { setupPhase: setup.setupPhase }),
    ...(program && {
      program: programBasename(program),
      programLocation: programLocation(program, facts),
    }),
    ...(errorCode && { errorCode }),
    ...(typeof exitCode === 'number' && { exitCode }),
    ...(exitSignal && { signal: exitSignal }),
    proxyConfigured: Boolean(env['HTTPS_PROXY'] || env['https_proxy'] || env['ALL_PROXY']),
    region: setup.runtimeRegion ?? 'auto',
    ...(downloadHost && { downloadHost }),
    ...(downloadedBytes && { downloadedBytes }),
    ...(stalledSeconds && { stalledSeconds }),
    ...(setup.runtimeFreeGib !== undefined && { diskFreeGb: setup.runtimeFreeGib }),
    ...found,
  };
}

/** What the system can add to a failure that was already published. Slow, and often nothing. */
export async function askSystem(facts: FailureFacts): Promise<TrustFacts | FaultFacts> {
  const cause = withoutBackendLogEvidence(facts.message ?? '');
  // One sign is enough. The error lines are asked too, as the message need not repeat what they
  // say.
  const refused =
    launchRefused(cause) || cause.includes('Windows refused to load') || windowsLoadBlock(facts.errors) !== null;
  // Goes before the crash checks: a crashed backend whose library was refused gets trust facts,
  // not fault facts.
  if (refused)
    return await collectTrustFacts({
      program: refusedProgram(cause),
      runtimeRoot: facts.setup.runtimePath,
      readSmartAppControl,
    });
  // This name hides Node's global process, so the pid below is that of the process in the facts,
  // not the host's own.
  const { process, exitCode = null, exitSignal = null } = facts;
  // A backend that was merely attached to isn't managed, and without a process there is no pid to
  // look up.
  if (facts.stage !== 'crashed' || !facts.managed || !process) return {};
  // An ordinary exit ends here, which spares it the slow search in the system's records.
  if (!isNativeFaultExit({ exitCode, signal: exitSignal })) return {};
  return await collectFaultFacts({ pid: process.pid, launchedAt: process.startedAt });
}
