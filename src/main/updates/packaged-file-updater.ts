import { copyFileSync, existsSync, linkSync, renameSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { PlatformUpdater, UpdateTrial } from './platform-updater.ts';

/**
 * For the application in one file, which itself runs from an unpacked copy. The file that an update has replaced stays
 * beside it under a hidden name until the new version has come up; as long as it is there, a start that fails puts it
 * back (see `scripts/package/start.sh`).
 */
export class PackagedFileUpdater implements PlatformUpdater {
  readonly payloadExtension = '.AppImage';
  readonly installsOnQuit = true;
  /** On the same disk as the file, so that the replacement is one step. */
  readonly pendingFolder: string;
  readonly trial: UpdateTrial | undefined;
  readonly #file: string;
  readonly #previous: string;

  constructor(file: string) {
    const beside = (ending: string) => join(dirname(file), `.${basename(file)}.${ending}`);
    this.#file = file;
    this.#previous = beside('previous');
    this.pendingFolder = beside('update');
    if (existsSync(this.#previous)) {
      this.trial = {
        pass: () => rmSync(this.#previous, { force: true }),
        fail: () => renameSync(this.#previous, file),
      };
    }
  }

  /** At whatever step this is cut off, a whole application stands in the file. */
  async install(payload: string): Promise<void> {
    rmSync(this.#previous, { force: true });
    try {
      linkSync(this.#file, this.#previous);
    } catch {
      // Some disks know no second name for a file. Half a copy must never count as the version before.
      const unfinished = `${this.#previous}.part`;
      copyFileSync(this.#file, unfinished);
      renameSync(unfinished, this.#previous);
    }
    try {
      renameSync(payload, this.#file);
    } catch (error) {
      rmSync(this.#previous, { force: true });
      throw error;
    }
  }
}
