import type { CrashJournal } from '#main/diagnostics/crash-journal.ts';
import type { BackendFailure, BackendStage, BackendStatus, CrashRecord } from '#shared/wire/backend.ts';
import type { BackendLink } from './backend-link.ts';
import type { BackendLog } from './backend-log.ts';
import { askSystem, failureRecord, type FailureFacts } from './failure-record.ts';
import { setupFactsOf, type SetupFacts } from './setup-facts.ts';
import { changeStage, type StagePatch, type StageState } from './stage.ts';

const SHOWN_LOG_LINES = 40;
const TRUE_WORDS = new Set(['1', 'true', 'yes', 'on']);

export interface Launch {
  readonly pid: number | undefined;
  readonly env: Record<string, string>;
  readonly startedAt: number;
}

export interface BoardSources {
  link: BackendLink;
  log: BackendLog;
  crashes: CrashJournal;
  env: NodeJS.ProcessEnv;
  customCommand: boolean;
  setup: () => SetupFacts;
  /** The last backend that the host started. */
  lastLaunch: () => Launch | undefined;
}

/** The one record of the backend that host and page go by. The stage changes here and nowhere else. */
export class StatusBoard {
  readonly #sources: BoardSources;
  readonly #listeners = new Set<(status: BackendStatus) => void>();
  #state: StageState = { stage: 'idle', managed: false };
  #failure: BackendFailure | undefined;
  #startedAt = Date.now();
  #hadWorked = false;
  #exit: { code: number | null; signal: string | null } | undefined;

  constructor(sources: BoardSources) {
    this.#sources = sources;
  }

  get state(): Readonly<StageState> {
    return this.#state;
  }
  get failure(): Readonly<BackendFailure> | undefined {
    return this.#failure;
  }
  get startedAt(): number {
    return this.#startedAt;
  }

  /** A new attempt: the clock starts again, and how an earlier process ended is no news any more. */
  startAttempt(): void {
    this.#startedAt = Date.now();
    this.#hadWorked = false;
    this.#exit = undefined;
  }

  /** Without an argument: forgets how the process ended. */
  processEnded(exit?: { code: number | null; signal: string | null }): void {
    this.#exit = exit;
  }

  setStage(stage: BackendStage, patch?: StagePatch): void {
    this.#state = changeStage(this.#state, stage, patch);
    if (stage === 'ready') this.#hadWorked = true;
    this.#diagnose();
    this.emit();
  }

  /** A crash may come from the graphics device. One that the user forced on the backend would win over ours. */
  get cpuRestartAvailable(): boolean {
    const { link, customCommand, lastLaunch } = this.#sources;
    const launch = lastLaunch();
    return (
      this.#state.stage === 'crashed' &&
      this.#state.managed &&
      link.remoteUrl === null &&
      !customCommand &&
      launch !== undefined &&
      !launch.env['KESTRANE_DEVICE']?.trim()
    );
  }

  status(): BackendStatus {
    const { link, log, crashes, env, setup } = this.#sources;
    const { stage, managed, message, diagnosis, dataAway, dataReplaced, dataPinned, dataHeldBy, dataShared } =
      this.#state;
    const lastCrash = crashes.latest();
    const analytics = env['KESTRANE_ANALYTICS_DISABLED']?.trim().toLowerCase() ?? '';
    return {
      stage,
      baseUrl: link.baseUrl,
      port: link.port,
      managed,
      remote: link.remoteUrl !== null,
      elapsedMs: Date.now() - this.#startedAt,
      logTail: log.all.slice(-SHOWN_LOG_LINES),
      ...(lastCrash && { lastCrash: { ...lastCrash } }),
      ...setupFactsOf(stage, setup()),
      ...(message !== undefined && { message }),
      ...(this.#failure && { failure: this.#failure }),
      ...(this.cpuRestartAvailable && { cpuRestartAvailable: true as const }),
      ...(TRUE_WORDS.has(analytics) && { analyticsDisabled: true as const }),
      ...(diagnosis && { diagnosis }),
      ...(dataAway !== undefined && { dataAway }),
      ...(dataReplaced && { dataReplaced }),
      ...(dataPinned && { dataPinned }),
      ...(dataHeldBy !== undefined && { dataHeldBy }),
      ...(dataShared && { dataShared }),
      ...(this.#exit && { exitCode: this.#exit.code, exitSignal: this.#exit.signal }),
    };
  }

  /** Listeners hear every status in order and must not change the stage. */
  subscribe(listener: (status: BackendStatus) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  emit(): void {
    const status = this.status();
    for (const listener of this.#listeners) listener(status);
  }

  acknowledgeLastCrash(): CrashRecord | undefined {
    const crash = this.#sources.crashes.acknowledgeLatest();
    this.emit();
    return crash;
  }

  /** Publishes what is known at once, and again when the system had something to add. */
  #diagnose(): void {
    const { link, log, env, customCommand, lastLaunch, setup } = this.#sources;
    // The page explains the failures of a remote backend by itself.
    if (link.remoteUrl !== null) return void (this.#failure = undefined);
    const facts: FailureFacts = {
      ...this.#state,
      exitCode: this.#exit?.code,
      exitSignal: this.#exit?.signal,
      output: log.output,
      errors: log.errors,
      elapsedMs: Date.now() - this.#startedAt,
      hadWorked: this.#hadWorked,
      customCommand,
      env,
      process: lastLaunch(),
      setup: setup(),
    };
    const failure = failureRecord(facts);
    this.#failure = failure;
    if (!failure) return;
    void askSystem(facts).then((found) => {
      if (this.#failure !== failure || Object.keys(found).length === 0) return;
      this.#failure = failureRecord(facts, found);
      this.emit();
    });
  }
}
