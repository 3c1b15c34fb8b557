import { fileSha256 } from '#node/files/file-sha256.ts';
import { existsSync } from 'node:fs';
import { readdir, rename, rm, stat, utimes } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { makeFolderNow } from '#node/files/make-folder.ts';
import { removeDrafts, sync } from '#node/files/replace-whole.ts';
import { type StorageLimits, surplusOf } from '../state/surplus.ts';

/**
 * A folder whose files have names of their own. Beyond its limits they go again, the longest unused first; without any
 * all stay.
 */
export class KeptFolder {
  readonly folder: string;
  readonly #limits: StorageLimits;

  constructor(folder: string, limits: StorageLimits = { bytes: Infinity, days: 0 }) {
    this.folder = folder;
    this.#limits = limits;
    if (existsSync(folder)) removeDrafts(folder);
  }

  pathOf = (name: string): string => join(this.folder, name);

  has = (name: string): boolean => existsSync(this.pathOf(name));

  /** Where a new file goes. */
  placeFor(name: string): string {
    const path = this.pathOf(name);
    makeFolderNow(dirname(path));
    return path;
  }

  /** Takes a file in under a name that follows from its content; the same one twice is one. */
  async adopt(path: string, ending: string): Promise<string> {
    const name = await nameOf(path, ending);
    await this.keep(path, name);
    return name;
  }

  async keep(path: string, name: string): Promise<void> {
    await sync(path);
    await rename(path, this.placeFor(name));
  }

  /** A file, or a folder with all that is in it. */
  remove = (name: string): Promise<void> => rm(this.pathOf(name), { recursive: true, force: true });

  async touch(name: string): Promise<void> {
    const now = new Date();
    await utimes(this.pathOf(name), now, now);
  }

  async tidy(needed: ReadonlySet<string>): Promise<void> {
    const names = await readdir(this.folder).catch(() => []);
    const files = await Promise.all(
      names.map(async (name) => {
        const found = await stat(this.pathOf(name)).catch(() => undefined);
        return { name, size: found?.size ?? 0, used: found?.mtimeMs ?? 0 };
      }),
    );
    for (const { name } of surplusOf(files, this.#limits, needed)) await rm(this.pathOf(name), { force: true });
  }
}

export const nameOf = async (path: string, ending: string): Promise<string> =>
  (await fileSha256(path)).slice(0, 16) + ending;
