import { dirname } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { runtimeFailureMessage } from '#main/backend/runtime-failure.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { runtimeInstallInterrupted, runtimeWasReady } from '#main/runtime/install/markers.ts';
import type { RuntimeRegion, SetupPhase } from '#shared/wire/backend.ts';
import { installAndReport } from './install-and-report.ts';
import type { RuntimeSetupOptions, SetupSupervisor } from './options.ts';
import { setupIssueOf } from './setup-issue.ts';
import { SetupProgressTracker } from './setup-progress.ts';

const STOP_MS = 30_000;
const STATUS_MS = 200;
const STUCK = 'Could not stop the running download. Restart Ondrelle and try again.';

/** What stands between the user and a runtime, as far as the last attempt has shown. */
export type Trouble = Pick<
  SetupFacts,
  'setupIssue' | 'setupRequiredGib' | 'runtimeAway' | 'runtimeInterrupted' | 'runtimeRepairFailed'
>;

export interface InstallOrder {
  project: string;
  region: RuntimeRegion;
  sources: RuntimeSources;
  /** Installing was the application's own idea. */
  repair: boolean;
  /** Whether the project can be used as it is. */
  usable: () => Promise<boolean>;
}

/** Runs one installation at a time, and knows how far it is or what ended the last one. */
export class SetupAttempts {
  readonly progress = new SetupProgressTracker();
  phase: SetupPhase = 'checking';
  trouble: Trouble = {};
  readonly #supervisor: SetupSupervisor;
  readonly #options: RuntimeSetupOptions;
  #running: Promise<boolean> | undefined;
  #statusDue: NodeJS.Timeout | undefined;

  constructor(supervisor: SetupSupervisor, options: RuntimeSetupOptions) {
    const { board, log, setupLog } = supervisor;
    this.#supervisor = supervisor;
    this.#options = options;
    log.onLine((line, stream) => {
      if (board.state.stage !== 'installing') return;
      setupLog.append(`[${stream}] ${line}`);
      this.progress.ingest(line);
      this.#changed();
    });
  }

  get running(): boolean {
    return this.#running !== undefined;
  }

  /** True once a runtime is there and may be used. Never rejects: the status says how it went. */
  async install(order: InstallOrder, attempt: AbortSignal): Promise<boolean> {
    this.#running = this.#install(order, attempt).catch(async (error: unknown) => {
      await this.fail(error, order, attempt);
      return false;
    });
    try {
      return await this.#running;
    } finally {
      this.#running = undefined;
    }
  }

  /** Whoever has given the attempt up says what comes next. */
  async fail(
    error: unknown,
    { project, repair }: Pick<InstallOrder, 'project' | 'repair'>,
    attempt: AbortSignal,
  ): Promise<void> {
    const { board, log } = this.#supervisor;
    const message = await runtimeFailureMessage(error);
    const interrupted = await runtimeInstallInterrupted(project);
    const repairFailed = repair && (await runtimeWasReady(project));
    if (attempt.aborted) return;
    const setupIssue = setupIssueOf(error);
    const { requiredGib } = (error ?? {}) as { requiredGib?: number };
    this.trouble = {
      ...(setupIssue && { setupIssue }),
      ...(requiredGib !== undefined && { setupRequiredGib: requiredGib }),
      ...(interrupted && { runtimeInterrupted: true }),
      ...(repairFailed && { runtimeRepairFailed: true }),
    };
    log.note(message, 'err');
    board.setStage('setup_required', { message });
  }

  /** After the attempt was given up: waits for the end of its programs. False: they won't end, and the stage says so. */
  async ends(): Promise<boolean> {
    const running = this.#running;
    if (!running) return true;
    const end = running.then(() => true);
    if (await atMost(STOP_MS, end)) return true;
    const { board, log } = this.#supervisor;
    log.note(STUCK, 'err');
    this.trouble = { setupIssue: 'install_stuck' };
    board.setStage('setup_required', { message: STUCK });
    void running.then(() => {
      if (this.trouble.setupIssue !== 'install_stuck') return;
      this.trouble = {};
      if (board.state.stage === 'setup_required') board.setStage('setup_required', { message: undefined });
    });
    return false;
  }

  async #install({ project, region, sources, usable }: InstallOrder, attempt: AbortSignal): Promise<boolean> {
    const { board, log, setupLog } = this.#supervisor;
    const { location, version, platform, arch } = this.#options;
    this.trouble = {};
    this.phase = 'checking';
    this.progress.reset();
    board.startAttempt();
    log.clear();
    setupLog.append(`Setup attempt: Ondrelle ${version}; ${platform}/${arch}; region: ${region}`);
    board.setStage('installing', { message: undefined });

    if (await usable()) return true;
    if (attempt.aborted) return false;
    if (location.isStored(dirname(project))) location.own();
    await installAndReport({
      supervisor: this.#supervisor,
      options: { ...this.#options, sources },
      project,
      region,
      signal: attempt,
      progress: this.progress,
      phase: (name) => {
        this.phase = name;
        setupLog.append(`Phase: ${name}`);
        board.emit();
      },
      changed: () => this.#changed(),
    });
    if (!attempt.aborted) setupLog.append('Runtime installation completed');
    return !attempt.aborted;
  }

  /** The status is sent to every window: not for each of a thousand lines. */
  #changed(): void {
    if (this.#statusDue) return;
    this.#statusDue = setTimeout(() => {
      this.#statusDue = undefined;
      if (this.#supervisor.board.state.stage === 'installing') this.#supervisor.board.emit();
    }, STATUS_MS).unref();
  }
}
