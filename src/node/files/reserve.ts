import { randomBytes } from 'node:crypto';
import { appendFile, rm, stat } from 'node:fs/promises';

const STEP = 64 * 1024;

/** Room on the disk that is held beside a list, so that something can be removed from it when there is no other. */
export class Reserve {
  readonly #path: string;

  constructor(path: string) {
    this.#path = `${path}.reserve`;
  }

  /** Holds at least so many bytes from now on, if the disk has them. */
  async hold(bytes: number) {
    const held = await stat(this.#path).then(
      ({ size }) => size,
      () => 0,
    );
    // Random, since some disks store zeros in no room at all.
    if (held < bytes) await appendFile(this.#path, randomBytes(Math.ceil(bytes / STEP) * STEP - held)).catch(() => {});
  }

  release = () => rm(this.#path, { force: true });
}
