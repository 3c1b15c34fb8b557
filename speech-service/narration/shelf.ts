import { createHash } from 'node:crypto';
import { createReadStream, existsSync, mkdirSync } from 'node:fs';
import { readdir, rename, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { removeDrafts, sync } from '../state/draft.ts';

export interface ShelfLimits {
  /** So much it may hold. */
  bytes: number;
  /** What was used in so many days stays, however full it is. */
  days: number;
}

const DAY_MS = 86_400_000;

/** A folder whose files have names of their own and go again, the longest unused first, when they become too many. */
export class Shelf {
  readonly folder: string;
  readonly #limits: ShelfLimits;

  constructor(folder: string, limits: ShelfLimits) {
    this.folder = folder;
    this.#limits = limits;
    if (existsSync(folder)) removeDrafts(folder);
  }

  pathOf = (name: string): string => join(this.folder, name);

  has = (name: string): boolean => existsSync(this.pathOf(name));

  /** Where a new file goes. */
  placeFor(name: string): string {
    mkdirSync(this.folder, { recursive: true });
    return this.pathOf(name);
  }

  /** Takes a file in under a name that follows from its content; the same one twice is one. */
  async adopt(path: string, ending: string): Promise<string> {
    const hash = createHash('sha256');
    for await (const piece of createReadStream(path)) hash.update(piece as Buffer);
    const name = hash.digest('hex').slice(0, 16) + ending;
    await sync(path);
    await rename(path, this.placeFor(name));
    return name;
  }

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
    let size = files.reduce((sum, file) => sum + file.size, 0);
    const old = Date.now() - this.#limits.days * DAY_MS;
    for (const file of files.toSorted((one, other) => one.used - other.used)) {
      if (size <= this.#limits.bytes || file.used > old) return;
      if (needed.has(file.name)) continue;
      await rm(this.pathOf(file.name), { force: true });
      size -= file.size;
    }
  }
}
