import { join } from 'node:path';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { hasIdentity, type Identity } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';

/** The folder that the data was last moved to. It may lie on a drive that isn't always connected. */
export class MovedDataFolder {
  readonly #file: JsonFile;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'data-folder.json'));
  }

  remember = (path: string, identity: Identity) => this.#file.write({ path, identity });

  /** In its place is nothing, or an empty folder: a backend would begin a new library there. */
  async isAway(dataDirectory: string): Promise<boolean> {
    const { path, identity } = (this.#file.read() ?? {}) as { path?: string; identity?: Identity };
    if (!path || !identity || !samePath(path, dataDirectory)) return false;
    return !holdsFiles(path) && !(await hasIdentity(path, identity));
  }
}
