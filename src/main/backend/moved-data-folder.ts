import { join } from 'node:path';
import * as v from 'valibot';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { hasIdentity, type Identity } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';

const movedTo = growing({ path: v.string(), identity: v.string() });

/** The folder that the data was last moved to. It may lie on a drive that isn't always connected. */
export class MovedDataFolder {
  readonly #file: JsonFile<v.InferOutput<typeof movedTo> | undefined>;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'data-folder.json'), movedTo, { isVital: true });
  }

  remember = (path: string, identity: Identity) => this.#file.write({ path, identity });

  /** In its place is nothing, or an empty folder: a backend would begin a new library there. */
  async isAway(dataDirectory: string): Promise<boolean> {
    const { path = '', identity = '' } = this.#file.read() ?? {};
    if (!path || !identity || !samePath(path, dataDirectory)) return false;
    return !holdsFiles(path) && !(await hasIdentity(path, identity));
  }
}
