import { dirname, join } from 'node:path';
import * as v from 'valibot';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { hasIdentity, type Identity, identity, identityOf } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import { isMount, mountOf } from '#main/files/mounts.ts';
import { canonical, exists, samePath, within } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';
import type { NotesPrefix } from './library-notes.ts';

const knownFolder = growing({
  path: v.string(),
  identity,
  /** It lies there without a setting that names it. */
  unnamed: ifSound(v.literal(true)),
  /** Where its disk hangs, if it has one of its own: without that, whatever lies in its place is something else. */
  mount: ifSound(v.string()),
  /** What a backend has begun in its place when it went. */
  instead: ifSound(identity),
});
type KnownFolder = v.InferOutput<typeof knownFolder>;

/** Where the data was last known to lie, such as on a drive that isn't always connected. */
export class KnownDataFolder {
  readonly #file: JsonFile<KnownFolder | undefined>;
  readonly #userData: string;

  constructor(userData: string, prefix: NotesPrefix = '') {
    this.#userData = userData;
    this.#file = hostFile(join(userData, `${prefix}data-folder.json`), knownFolder, { isVital: true });
  }

  /** For a folder to which a move has just brought the data, and which the shared settings name. */
  remember = async (path: string, folder: Identity) => this.#file.write(await this.#noteOf(path, folder));

  /** For the one in use, whatever has led there. */
  rememberUsed = async (path: string, folder: Identity) =>
    this.#file.write({ ...(await this.#noteOf(path, folder)), unnamed: true });

  /** For the one in which the backend works now. A note that may have to stand in for lost settings stays. */
  async confirm(path: string, folder: Identity): Promise<void> {
    const known = this.#read();
    const isSame = known && samePath(known.path, path);
    if (known && !isSame && !known.unnamed) return;
    const note = await this.#noteOf(path, folder);
    const isNamed = isSame && !known.unnamed;
    if (!isSame || known.identity !== folder || known.mount !== note.mount || known.instead !== undefined)
      await this.#file.write({ ...note, ...(!isNamed && { unnamed: true as const }) });
  }

  /** For one that has gone. `begunAnew`: what lies in its place now is nobody's, and nothing to go on with. */
  async miss(path: string, { begunAnew }: { begunAnew: boolean }): Promise<void> {
    const known = this.#read();
    const missed = known && samePath(known.path, path) ? known : { path, identity: '', unnamed: true as const };
    const instead = begunAnew && holdsFiles(path) ? await identityOf((await canonical(path)) ?? path) : undefined;
    await this.#file.write({ ...missed, instead });
  }

  /** Whether only the folder has gone, and not the disk on which it lay: then a new one can be begun there. */
  async hasPlace(): Promise<boolean> {
    const { path, mount } = this.#read() ?? {};
    return path !== undefined && (mount === undefined || (await isMount(mount))) && (await exists(dirname(path)));
  }

  forget = () => this.#file.remove();

  /** The folder that the shared settings would name if they hadn't been lost. */
  get lostSetting(): string | undefined {
    const { path, unnamed } = this.#read() ?? {};
    return unnamed ? undefined : path;
  }

  /** In its place is nothing that anybody has kept: a backend would begin a new library there. */
  async isAway(dataDirectory: string): Promise<boolean> {
    const known = this.#read();
    if (known === null) return !holdsFiles(dataDirectory);
    if (!known || !samePath(known.path, dataDirectory)) return false;
    const { identity: wanted, mount, instead } = known;
    // Of a link that leads to a drive, the link stays.
    const folder = (await canonical(dataDirectory)) ?? dataDirectory;
    if (await hasIdentity(folder, wanted)) return false;
    if (!holdsFiles(dataDirectory) || (mount !== undefined && !(await isMount(mount)))) return true;
    return instead !== undefined && (await hasIdentity(folder, instead));
  }

  async #noteOf(path: string, folder: Identity): Promise<KnownFolder> {
    const mount = await mountOf((await canonical(path)) ?? path).catch(() => undefined);
    // Whoever brings a whole home to another disk has this note there, too, and everything beside it.
    const isOwn = mount !== undefined && !within((await canonical(this.#userData)) ?? this.#userData, mount);
    return { path, identity: folder, ...(isOwn && { mount }) };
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
