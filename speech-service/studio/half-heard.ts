import { readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileSha256 } from '#node/files/file-sha256.ts';
import { makeFolder } from '#node/files/make-folder.ts';
import { readJson } from '#node/files/read-json.ts';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { heardSoFar, type Notes } from './hear-words.ts';

/** Who has not come back for a recording by then has given it up. */
const KEPT_MS = 30 * 24 * 3_600_000;

/**
 * The words of recordings whose transcripts aren't finished. A recording is known by its content: whoever brings it again
 * after a quit or a cancel finds it where it was left.
 */
export class HalfHeard {
  readonly #folder: string;
  /** In per cent, by the name that the caller has given the work. */
  readonly #progress = new Map<string, number>();

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'half-heard');
  }

  progressOf = (work: string): number | undefined => this.#progress.get(work);

  /** Gives `work` the notes of a recording. They go once it has succeeded. */
  async during<T>(
    { path, signal }: { path: string; signal: AbortSignal },
    name: string | undefined,
    work: (notes: Notes) => Promise<T>,
  ): Promise<T> {
    const file = join(this.#folder, `${await fileSha256(path, signal)}.json`);
    const notes: Notes = {
      read: () => readJson(file, heardSoFar),
      write: async (heard) => {
        // On a full disk the transcript itself still arrives.
        await this.#write(file, JSON.stringify(heard)).catch(() => {});
      },
      tell: (share) => {
        if (name) this.#progress.set(name, Math.floor(100 * share));
      },
    };
    try {
      const result = await work(notes);
      await rm(file, { force: true });
      return result;
    } finally {
      if (name) this.#progress.delete(name);
    }
  }

  async #write(file: string, text: string) {
    await makeFolder(this.#folder);
    await replaceWhole(file, (draft) => writeFile(draft, text, { mode: 0o600 }));
  }

  async removeOld(): Promise<void> {
    for (const name of await readdir(this.#folder).catch(() => [])) {
      const path = join(this.#folder, name);
      const { mtimeMs } = await stat(path);
      if (mtimeMs < Date.now() - KEPT_MS) await rm(path, { force: true });
    }
  }
}
