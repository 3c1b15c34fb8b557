import { join } from 'node:path';
import * as v from 'valibot';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { hasIdentity, type Identity } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';

const knownFolder = growing({
  path: v.string(),
  identity: v.string(),
  /** It lies there without a setting that names it. */
  unnamed: ifSound(v.literal(true)),
});
type KnownFolder = v.InferOutput<typeof knownFolder>;

/** Where the data was last known to lie, such as on a drive that isn't always connected. */
export class KnownDataFolder {
  readonly #file: JsonFile<KnownFolder | undefined>;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'data-folder.json'), knownFolder, { isVital: true });
  }

  /** For a folder to which a move has just brought the data, and which the shared settings name. */
  remember = (path: string, identity: Identity) => this.#file.write({ path, identity });

  /** For the one in use, whatever has led there. */
  rememberUsed = (path: string, identity: Identity) => this.#file.write({ path, identity, unnamed: true });

  forget = () => this.#file.remove();

  /** The folder that the shared settings would name if they hadn't been lost. */
  get lostSetting(): string | undefined {
    const { path, unnamed } = this.#read() ?? {};
    return unnamed ? undefined : path;
  }

  /** In its place is nothing, or an empty folder: a backend would begin a new library there. */
  async isAway(dataDirectory: string): Promise<boolean> {
    const known = this.#read();
    if (known && !samePath(known.path, dataDirectory)) return false;
    if (known === undefined || holdsFiles(dataDirectory)) return false;
    return known === null || !(await hasIdentity(known.path, known.identity));
  }

  /** null: it can't be read, and so may have named any folder. */
  #read(): KnownFolder | null | undefined {
    try {
      return this.#file.read();
    } catch {
      return null;
    }
  }
}
