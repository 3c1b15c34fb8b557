import { renameSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { besideAppImage } from '#main/life/trial.ts';
import { isWhole, requireWhole, type LoadedFile } from './loaded-file.ts';
import type { PlatformUpdater } from './platform-updater.ts';

/** The script that the file begins with names its version in one of the first lines. */
const HEAD_BYTES = 1024;
const VERSION_LINE = /^version=(\S+)$/m;

/**
 * For the application in one file. That file stays where it is: its next start tries the update, which takes the place
 * once it has come up (see `scripts/package/start.sh`).
 */
export class PackagedFileUpdater implements PlatformUpdater {
  readonly payloadExtension = '.AppImage';
  readonly installsOnQuit = true;
  readonly pendingFolder: string;
  readonly #next: string;

  constructor(file: string) {
    this.pendingFolder = besideAppImage(file, 'update');
    this.#next = besideAppImage(file, 'next');
  }

  async versionOf(path: string): Promise<string | undefined> {
    await using file = await open(path);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    return VERSION_LINE.exec(buffer.toString('latin1', 0, bytesRead))?.[1];
  }

  async install(payload: LoadedFile): Promise<void> {
    // Another instance of the same file has been faster.
    if (await isWhole({ ...payload, path: this.#next })) return;
    await requireWhole(payload);
    renameSync(payload.path, this.#next);
  }
}
