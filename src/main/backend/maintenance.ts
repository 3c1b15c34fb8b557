import { setTimeout as sleep } from 'node:timers/promises';
import { KnownFailure, refusal } from '#shared/utils/known-failure.ts';
import type { HeldBackend } from './backend-control.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** For the system to let go of the files of a process that has ended. */
const FILES_RELEASED_MS = 600;

/** Throws unless the backend runs on this computer and was started by this application. */
export function assertOwnBackend({ status: { remote, managed } }: Pick<BackendSupervisor, 'status'>): void {
  if (remote) throw refusal('local_only');
  if (!managed) throw refusal('backend_not_managed');
}

/** Where none could be started, there is nothing to own: nobody else's may run. */
async function assertNoOthers(supervisor: BackendSupervisor): Promise<void> {
  const { remote, managed } = supervisor.status;
  if (!remote && !managed && (await supervisor.link.probe()).outcome === 'refused') return;
  assertOwnBackend(supervisor);
}

/** Work on what the backend lives from, its data and its runtime: one at a time, and none once the application quits. */
export class Maintenance {
  readonly #supervisor: BackendSupervisor;
  readonly #quit = new AbortController();
  #current: Promise<unknown> | undefined;

  constructor(supervisor: BackendSupervisor) {
    this.#supervisor = supervisor;
  }

  /** `busy`: what a second caller is told meanwhile. `quit` asks the work to end soon, with everything whole. */
  async run<Result>(busy: string, work: (quit: AbortSignal) => Promise<Result>): Promise<Result> {
    if (this.#current || this.#quit.signal.aborted) throw new KnownFailure(busy, { kind: 'maintenance_busy' });
    this.#current = work(this.#quit.signal);
    try {
      return (await this.#current) as Result;
    } finally {
      this.#current = undefined;
    }
  }

  /**
   * The same with the backend in the hands of the work, which may ask it, stop it to have its files to itself, and start
   * it. A backend that someone else runs would go on writing into the folders that are being removed or moved.
   */
  withOwnBackend<Result>(
    busy: string,
    work: (backend: HeldBackend, quit: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    return this.run(busy, (quit) =>
      this.#supervisor.hold(async ({ start, stop }) => {
        await assertNoOthers(this.#supervisor);
        const stopWhole = async () => {
          await stop();
          await sleep(FILES_RELEASED_MS);
        };
        return await work({ start, stop: stopWhole }, quit);
      }),
    );
  }

  /** Settles when the work that runs has ended. */
  async close(): Promise<void> {
    this.#quit.abort();
    await this.#current?.catch(() => {});
  }
}
