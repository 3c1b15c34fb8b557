import { setTimeout as sleep } from 'node:timers/promises';
import type { BackendSupervisor } from './supervisor.ts';

/** For the system to let go of the files of a process that has ended. */
const FILES_RELEASED_MS = 600;

/** Work that takes data away from under the backend: one at a time, and only while the host can stop the backend. */
export class Maintenance {
  readonly #supervisor: BackendSupervisor;
  #busy = false;

  constructor(supervisor: BackendSupervisor) {
    this.#supervisor = supervisor;
  }

  /** A backend that someone else runs would go on writing into the folders that are being removed or moved. */
  assertOwnBackend(): void {
    const { remote, managed } = this.#supervisor.status;
    if (remote) throw new Error('local_only');
    if (!managed) throw new Error('backend_not_managed');
  }

  /**
   * `prepare` asks the running backend, `work` has its files to itself. The backend is started again whatever happens;
   * a failed `prepare` leaves it running. `busy`: what a second caller is told meanwhile.
   */
  async withBackendStopped<Facts, Result>(
    busy: string,
    prepare: () => Promise<Facts>,
    work: (facts: Facts) => Promise<Result>,
  ): Promise<Result> {
    if (this.#busy) throw new Error(busy);
    this.assertOwnBackend();
    this.#busy = true;
    try {
      const facts = await prepare();
      try {
        return await this.#supervisor.whileStopped(async () => {
          await sleep(FILES_RELEASED_MS);
          return await work(facts);
        });
      } finally {
        await this.#supervisor.start();
      }
    } finally {
      this.#busy = false;
    }
  }
}
