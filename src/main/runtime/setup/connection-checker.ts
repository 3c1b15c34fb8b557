/*
 * Answers a request for a connection check with one shared measurement. A check first looks at the
 * stage and the link, then derives a probe address from the current progress, and only then
 * touches the network; without an address the answer is 'unavailable'.
 */
import type { SetupConnectionResult, SetupProgress } from '#shared/wire/backend.ts';
import { checkSetupConnection, setupProbeUrl } from './connection-check.ts';
import type { RuntimeSetupOptions, SetupSupervisor } from './options.ts';

/** Measures the server that an installation downloads from. Whoever asks meanwhile gets the same answer. */
export class ConnectionChecker {
  readonly #supervisor: SetupSupervisor;
  readonly #options: RuntimeSetupOptions;
  readonly #progress: () => SetupProgress;
  #running: Promise<SetupConnectionResult> | undefined;

  constructor(supervisor: SetupSupervisor, options: RuntimeSetupOptions, progress: () => SetupProgress) {
    this.#supervisor = supervisor;
    this.#options = options;
    this.#progress = progress;
  }

  check(): Promise<SetupConnectionResult> {
    // Cleared on success and failure alike, so the next call measures afresh. The callback runs
    // asynchronously, hence after this assignment, and can't leave a settled promise behind.
    this.#running ??= this.#check().finally(() => (this.#running = undefined));
    return this.#running;
  }

  async #check(): Promise<SetupConnectionResult> {
    const { board, link, setupLog } = this.#supervisor;
    const { stage } = board.state;
    const installs = stage === 'installing' || stage === 'setup_required';
    // A lock that can't be read or parsed counts as having no address, not as a failed connection.
    const url =
      installs && link.remoteUrl === null
        ? await setupProbeUrl(this.#options, this.#progress()).catch(() => undefined)
        : undefined;
    if (!url) return { status: 'unavailable', checkedAt: Date.now() };
    const result = await checkSetupConnection(url, this.#options);
    setupLog.append(`Connection check: ${JSON.stringify(result)}`);
    return result;
  }
}
