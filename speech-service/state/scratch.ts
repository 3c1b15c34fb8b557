/*
 * Hands out temporary folders below one common place and clears them away again. A folder comes
 * into being when its path is first asked for, stands in a shared set while it is in use, and
 * leaves that set when it is removed. Clearing what is idle skips whatever the set holds, so it
 * can run beside other work.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolderNow } from '#node/files/make-folder.ts';
import type { ClearedFiles } from '#shared/wire/storage.ts';
import { measure } from '../machine/disk.ts';
import { plainWords } from '../texts.ts';

/** Room for files that are needed only for a moment. What a sudden end left there goes at the next start. */
export class Scratch {
  readonly place: string;
  readonly #inUse = new Set<string>();

  constructor(dataDir: string) {
    this.place = join(dataDir, 'scratch');
  }

  /**
   * Pays no heed to folders in use, so it belongs before the first of them is handed out.
   */
  clear() {
    rmSync(this.place, { recursive: true, force: true });
  }

  /** Removes what running work does not need. */
  async clearIdle(): Promise<ClearedFiles> {
    const errors: string[] = [];
    let freed = 0;
    for (const name of await readdir(this.place).catch(() => [])) {
      const path = join(this.place, name);
      if (this.#inUse.has(path)) continue;
      // Measured first, since nothing is left to measure after the removal.
      const { bytes } = await measure(path);
      try {
        await rm(path, { recursive: true, force: true });
        freed += bytes;
      } catch (error) {
        errors.push(plainWords(error));
      }
    }
    return { freed_bytes: freed, errors };
  }

  /** Made when it is first asked for. */
  folder(): ScratchFolder {
    let made: string | undefined;
    return {
      path: () => {
        // No await stands between this check and the entry in the set, so calls at the same time
        // share one folder.
        if (!made) {
          makeFolderNow(this.place);
          made = mkdtempSync(join(this.place, 'work-'));
          this.#inUse.add(made);
        }
        return Promise.resolve(made);
      },
      remove: async () => {
        if (!made) return;
        this.#inUse.delete(made);
        await rm(made, { recursive: true, force: true });
      },
    };
  }

  async lend<T>(work: (folder: string) => Promise<T>): Promise<T> {
    const folder = this.folder();
    try {
      // Awaited here, or the folder would go while the work still runs.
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
