import { availableParallelism, totalmem } from 'node:os';
import { join } from 'node:path';
import { CrashJournal } from '#main/diagnostics/crash-journal.ts';
import { SetupLog } from '#main/diagnostics/setup-log.ts';
import { applyWeightLoadFallback } from '#main/diagnostics/weight-load-fallback.ts';
import type { BackendConnection, BackendStatus, CrashRecord } from '#shared/wire/backend.ts';
import { attachToBackend } from './attach.ts';
import { BackendControl, type HeldBackend } from './backend-control.ts';
import type { BackendTarget } from './ask-backend.ts';
import { BackendLink, configuredPort } from './backend-link.ts';
import { BackendLog } from './backend-log.ts';
import { startProcess, type BackendProcess } from './backend-process.ts';
import { pinComputeDeviceToCpu } from './compute-device.ts';
import { backendDataDir, namedByHost, sharedSettingsFile } from './data-directory.ts';
import { tellDataAway } from './data-folder-loss.ts';
import { watchDataFolder } from './data-folder-watch.ts';
import { managedBackendSpawnOptions, type LaunchHost } from './environment.ts';
import { recoverAfterChildExit } from './exit-recovery.ts';
import { superviseHealth } from './health-watch.ts';
import { KnownDataFolder } from './known-data-folder.ts';
import { RuntimeLaunchRefusedError } from './launch-refusal.ts';
import { LeftLibraries } from './left-libraries.ts';
import type { NotesPrefix } from './library-notes.ts';
import { cleanLine } from './log-tail.ts';
import { spawnFailureMessage } from './messages.ts';
import { waitUntilReady } from './readiness-wait.ts';
import { startupBudgetMs } from './readiness.ts';
import { loadRemoteBackend, remoteBackendFile } from './remote-backend.ts';
import { runtimeFailureMessage } from './runtime-failure.ts';
import type { BackendRuntime } from './runtime-port.ts';
import { readSmartAppControl } from './smart-app-control.ts';
import {
  backendRoot,
  parseBackendCmdOverride,
  resolveSpawnPlan,
  type LaunchCommand,
  type SpawnPlan,
} from './spawn-plan.ts';
import type { StagePatch } from './stage.ts';
import { StatusBoard, type Launch } from './status-board.ts';
import { TIMING, type Timing } from './timing.ts';

export interface SupervisorOptions extends LaunchHost {
  version: string;
  userData: string;
  /** Of what is noted about the library of the backend that runs. */
  notesPrefix?: NotesPrefix;
  /** The built application's own folder. */
  appFolder: string;
  /** Started when the environment names no backend. */
  defaultCommand?: string[] | undefined;
  /** Of an installed application: in what its backend runs when no command is named. */
  runtime?: (supervisor: BackendSupervisor) => BackendRuntime | undefined;
  onCrash?: (crash: CrashRecord) => void;
  timing?: Partial<Timing>;
}

export type OwnProcess = BackendProcess & Launch;

/**
 * Attaches to the speech backend or starts it, watches it and says what became of it.
 *
 * One attempt is current at a time. Every start, restart, shutdown and verdict begins a new one, which gives up all that
 * the earlier one still waits for.
 */
export class BackendSupervisor implements BackendTarget {
  readonly link: BackendLink;
  readonly log = new BackendLog();
  readonly board: StatusBoard;
  readonly crashes: CrashJournal;
  /** For the installer to write and the page to export. */
  readonly setupLog: SetupLog;
  readonly knownFolder: KnownDataFolder;
  readonly leftLibraries: LeftLibraries;
  readonly timing: Timing;
  readonly #options: SupervisorOptions;
  readonly #configuredPort: number;
  /** The user's own; `defaultCommand` is ours. */
  readonly #customCommand: string[] | undefined;
  #attempt = new AbortController();
  #supervised: AbortSignal | undefined;
  #process: OwnProcess | undefined;
  #lastLaunch: Launch | undefined;
  readonly #runtime: BackendRuntime | undefined;
  readonly #control = new BackendControl({ start: () => this.#start(), stop: () => this.#stop() });
  #shutDown = false;

  constructor(options: SupervisorOptions) {
    const { env, userData, notesPrefix, version } = options;
    this.#options = options;
    this.timing = { ...TIMING, ...options.timing };
    this.#configuredPort = configuredPort(env['KESTRANE_PORT']);
    this.#customCommand = options.shippedEnv ? undefined : parseBackendCmdOverride(env['KESTRANE_BACKEND_CMD']);
    this.crashes = new CrashJournal(join(userData, 'backend-crashes.json'), version, options.onCrash);
    this.knownFolder = new KnownDataFolder(userData, notesPrefix);
    this.leftLibraries = new LeftLibraries(userData, notesPrefix);
    this.setupLog = new SetupLog(join(userData, 'setup.log'));
    this.link = new BackendLink(
      this.#configuredPort,
      loadRemoteBackend(remoteBackendFile(userData)),
      this.timing.probe,
      // Whoever starts the backend elsewhere has chosen what it keeps.
      this.#external ? undefined : () => this.dataDirectory,
    );
    this.board = new StatusBoard({
      link: this.link,
      log: this.log,
      crashes: this.crashes,
      env,
      customCommand: this.#customCommand !== undefined,
      lastLaunch: () => this.#lastLaunch,
      setup: () => this.#runtime?.facts() ?? {},
    });
    this.#runtime = options.runtime?.(this);
  }

  /** Somebody else starts the backend. */
  get #external(): boolean {
    return this.#options.env['ONDRELLE_SKIP_BACKEND'] === '1';
  }

  /** The service that this build brings along, and no full backend. */
  get isBuiltIn(): boolean {
    return this.#options.defaultCommand !== undefined;
  }
  get status(): BackendStatus {
    return this.board.status();
  }
  get baseUrl(): string {
    return this.link.baseUrl;
  }
  get requestHeaders(): Record<string, string> {
    return this.link.requestHeaders;
  }
  get connection(): BackendConnection {
    return this.link.connection;
  }
  /** Names the data folder at the backend's next start. */
  get settingsFile(): string {
    return sharedSettingsFile(this.#options);
  }
  /** Where the backend keeps its data from its next start on. */
  get dataDirectory(): string {
    return backendDataDir({ ...this.#options, cwd: backendRoot(this.#options.appFolder) });
  }
  /** No setting can change the folder. */
  get dataDirectoryPinned(): boolean {
    return namedByHost(this.#options.env) !== undefined;
  }
  get process(): OwnProcess | undefined {
    return this.#process;
  }
  get runtime(): BackendRuntime | undefined {
    return this.#runtime;
  }
  subscribe(listener: (status: BackendStatus) => void): () => void {
    return this.board.subscribe(listener);
  }
  acknowledgeLastCrash(): CrashRecord | undefined {
    return this.board.acknowledgeLastCrash();
  }

  /**
   * Attaches to a backend that answers, or starts one; an own one that still runs is ended first. Never rejects: the
   * status says how it went.
   */
  start(): Promise<void> {
    return this.#control.start();
  }

  async #start(): Promise<void> {
    if (this.#shutDown) return;
    const attempt = this.newAttempt();
    await this.endProcess({ announced: true });
    if ((await this.#runtime?.letGo('restart')) === false || attempt.aborted) return;
    this.board.startAttempt();
    this.log.startAttempt();
    this.board.setStage('attaching', { managed: false, message: undefined });
    try {
      await this.#attachOrSpawn(attempt);
    } catch (error) {
      if (attempt.aborted) return;
      const message = await runtimeFailureMessage(error);
      if (attempt.aborted) return;
      this.log.note(message, 'err');
      this.board.setStage('failed', { message, managed: error instanceof RuntimeLaunchRefusedError });
    }
  }

  /** The way out of every stage. */
  restart(): Promise<void> {
    return this.start();
  }

  /** For a crash that may come from the graphics device; the page cannot change it while the backend is down. */
  async restartOnCpu(): Promise<void> {
    if (!this.board.cpuRestartAvailable) {
      throw new Error('Restart on CPU is only available after the local engine crashed');
    }
    await pinComputeDeviceToCpu(this.#lastLaunch!.env['KESTRANE_DATA_DIR']!);
    this.log.note('Compute device set to CPU from the failure screen; restarting the engine.');
    await this.restart();
  }

  /** The last stop, for the end of the application: nothing starts the backend again. */
  async shutdown(): Promise<void> {
    this.#shutDown = true;
    await this.#stop();
    await this.setupLog.flush();
  }

  async #stop(): Promise<void> {
    const attempt = this.newAttempt();
    await this.endProcess({ announced: true });
    await this.#runtime?.letGo('quit');
    if (attempt.aborted) return;
    this.board.processEnded();
    this.board.setStage('idle', { managed: false, message: undefined });
  }

  /** While the work lasts, it alone starts and stops the backend, which runs again afterwards. */
  hold<Result>(work: (backend: HeldBackend) => Promise<Result>): Promise<Result> {
    return this.#control.hold(work);
  }

  /** Gives up whatever an earlier attempt still waits for. */
  newAttempt(): AbortSignal {
    this.#attempt.abort();
    this.#attempt = new AbortController();
    return this.#attempt.signal;
  }

  /** Ends the own process and what it started. `announced`: the backend is told first that it is meant. */
  async endProcess({ announced }: { announced: boolean }): Promise<void> {
    const process = this.#process;
    if (!process) return;
    if (announced && process.running && this.link.remoteUrl === null) await this.link.announceShutdown();
    await process.kill();
    if (this.#process === process) this.#process = undefined;
  }

  /** The only way to `ready`. A remote backend must also accept this application's credentials. */
  async markReady(attempt: AbortSignal, patch: StagePatch, { watch }: { watch: boolean }): Promise<boolean> {
    const credentials = await this.link.credentials();
    if (attempt.aborted) return false;
    const { stage, diagnosis } = this.board.state;
    if (credentials === 'valid') {
      this.log.forgetErrors();
      this.board.setStage('ready', patch);
    } else if (credentials === 'rejected') {
      if (stage !== 'failed' || diagnosis !== 'auth_required') {
        this.board.setStage('failed', {
          managed: false,
          diagnosis: 'auth_required',
          message: `The remote backend at ${this.baseUrl} no longer accepts this app's credentials (its admin session expired or the key changed). Reconnect it with the API key.`,
        });
      }
    } else if (stage !== 'failed' && stage !== 'unresponsive') {
      this.board.setStage('unresponsive', {
        managed: false,
        diagnosis: 'remote_unreachable',
        message: `Cannot confirm that the remote backend at ${this.baseUrl} accepts this app's credentials: its authenticated check did not complete. Retrying automatically.`,
      });
    }
    if (watch) this.watch(attempt);
    return credentials === 'valid';
  }

  /** Goes by how the backend is until another attempt begins. */
  watch(attempt: AbortSignal): void {
    if (this.#supervised === attempt) return;
    this.#supervised = attempt;
    void superviseHealth(this, attempt);
  }

  async #attachOrSpawn(attempt: AbortSignal): Promise<void> {
    const { env } = this.#options;
    const budgetMs = startupBudgetMs(env['KESTRANE_STARTUP_BUDGET_S'], {
      cpus: availableParallelism(),
      memory: totalmem(),
    });
    const attached = await attachToBackend(this, attempt, {
      budgetMs,
      configuredPort: this.#configuredPort,
      portIsFixed: Boolean(env['KESTRANE_PORT']?.trim()) || this.#customCommand !== undefined,
      keepTakenPort: !this.isBuiltIn,
      external: this.#external,
    });
    if (attached) return;

    const { dataDirectory } = this;
    if (await this.knownFolder.isAway(dataDirectory)) {
      return await tellDataAway(this, attempt, dataDirectory);
    }
    const plan = await this.#planLaunch(attempt);
    if (!plan || attempt.aborted) return;
    if ('error' in plan) {
      this.log.note(plan.error, 'err');
      return this.board.setStage('failed', { message: plan.error });
    }
    await this.#spawn(plan, attempt);
    if (!attempt.aborted && this.board.state.stage === 'starting') void waitUntilReady(this, attempt, budgetMs);
  }

  /** Undefined: the runtime is missing, and the stage says so. */
  async #planLaunch(attempt: AbortSignal): Promise<SpawnPlan | undefined> {
    const { appFolder, defaultCommand, platform } = this.#options;
    const command = this.#customCommand ?? defaultCommand;
    if (command || !this.#runtime) {
      return resolveSpawnPlan(this.link.port, backendRoot(appFolder), command, platform);
    }
    return await this.#runtime.prepare(attempt);
  }

  async #spawn(plan: LaunchCommand, attempt: AbortSignal): Promise<void> {
    const { board, log, crashes, link } = this;
    const runtimeOwned = this.#customCommand === undefined;
    const command = plan.argv[0]!;
    const options = await managedBackendSpawnOptions(link.port, plan.cwd, this.#options);
    const failed = async (error: NodeJS.ErrnoException) => {
      const smartAppControl = await readSmartAppControl();
      if (attempt.aborted) return;
      this.#process = undefined;
      const message = spawnFailureMessage(command, error, { runtimeOwned, smartAppControl });
      log.note(message, 'err');
      board.setStage('failed', { managed: runtimeOwned, message });
    };
    if (attempt.aborted) return;

    crashes.startProcess();
    const fallback = applyWeightLoadFallback(options.env, crashes.all());
    if (fallback) log.note(fallback);
    console.log(cleanLine(`[backend] spawning in ${plan.cwd}: ${plan.argv.join(' ')}`));
    const startedAt = Date.now();
    let child: BackendProcess;
    try {
      child = startProcess(plan, options, {
        line: (text, stream) => {
          if (attempt.aborted) return log.note(text, stream);
          const line = log.addOutput(text, stream);
          if (line !== undefined && stream === 'err') crashes.captureLine(line);
        },
        pipeFailed: (text) => log.note(text, 'err'),
        failed: (error) => void failed(error),
        exited: (code, signal) => {
          if (this.#process === own) this.#process = undefined;
          if (!attempt.aborted)
            void recoverAfterChildExit(this, attempt, { code, signal, folder: own.env['KESTRANE_DATA_DIR']! });
        },
      });
    } catch (error) {
      return await failed(error as NodeJS.ErrnoException);
    }
    const own: OwnProcess = Object.assign(child, { env: options.env, startedAt });
    this.#process = own;
    this.#lastLaunch = own;
    board.setStage('starting', { managed: true, message: undefined });
    void watchDataFolder(this, own.env['KESTRANE_DATA_DIR']!, attempt);
  }
}
