import { mkdirSync, rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';

/** Room for files that are needed only for a moment. What a sudden end left there goes at the next start. */
export class Scratch {
  readonly #place: string;

  constructor(dataDir: string) {
    this.#place = join(dataDir, 'scratch');
  }

  clear() {
    rmSync(this.#place, { recursive: true, force: true });
  }

  /** Made when it is first asked for. */
  folder(): ScratchFolder {
    let made: Promise<string> | undefined;
    return {
      path: () => {
        mkdirSync(this.#place, { recursive: true, mode: 0o700 });
        return (made ??= mkdtemp(join(this.#place, 'work-')));
      },
      remove: async () => {
        if (made) await rm(await made, { recursive: true, force: true });
      },
    };
  }

  async lend<T>(work: (folder: string) => Promise<T>): Promise<T> {
    const folder = this.folder();
    try {
      return await work(await folder.path());
    } finally {
      await folder.remove();
    }
  }
}

export interface ScratchFolder {
  readonly path: () => Promise<string>;
  readonly remove: () => Promise<void>;
}
