import { existsSync, mkdirSync, rmdirSync, rmSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import * as v from 'valibot';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import { growing, ifSound, soundList, usually } from '#shared/utils/stored.ts';
import { MadeRoots, ownEntries, type MadeRoot } from './made-roots.ts';
import { existingRuntimeEntries, holdsStrangersFiles } from './runtime-entries.ts';

const CHOSEN_FOLDER = 'Ondrelle';

const runtimeLocation = growing({
  /** The folder that holds the runtime. */
  root: absolutePath,
  /** This application has made the runtime there, so it may remove it. */
  owned: usually(v.boolean(), false),
  /** The backend's data, models and temporary files lie there too. */
  scoped: usually(v.boolean(), false),
  /** Entries that were there when the folder was picked: somebody else's, never to be removed. */
  existing: ifSound(soundList(v.string())),
  /** An earlier root that still holds data and models: only the runtime has moved. */
  storage: ifSound(absolutePath),
});
type RuntimeLocation = v.InferOutput<typeof runtimeLocation>;

/** A picked folder of this application's name is the root itself; in any other one it gets a folder of its own. */
export const selectedRuntimeRoot = (parent: string): string =>
  basename(resolve(parent)).toLowerCase() === CHOSEN_FOLDER.toLowerCase()
    ? resolve(parent)
    : join(resolve(parent), CHOSEN_FOLDER);

/** Where the runtime lies, as it was chosen at the first start. */
export class RuntimeLocationStore {
  readonly defaultRoot: string;
  readonly #file: JsonFile<RuntimeLocation | undefined>;
  readonly #made: MadeRoots;
  readonly #platform: NodeJS.Platform;
  readonly #bundle: string;

  /** `bundle`: the backend's sources of this application, by which a runtime is known again. */
  constructor(userData: string, platform: NodeJS.Platform, bundle: string) {
    this.defaultRoot = join(userData, 'runtime');
    this.#file = hostFile(join(userData, 'runtime-location.json'), runtimeLocation);
    this.#made = new MadeRoots(userData, platform);
    this.#platform = platform;
    this.#bundle = bundle;
  }

  /** Undefined: nothing was chosen. */
  get stored(): RuntimeLocation | undefined {
    try {
      return this.#file.read();
    } catch {
      return undefined;
    }
  }

  get root(): string {
    return this.stored?.root ?? this.defaultRoot;
  }

  /** Whose `data`, `models` and `tmp` the backend uses, unless its settings name others. */
  get scopedRoot(): string | undefined {
    const { stored } = this;
    return stored?.scoped ? stored.root : stored?.storage;
  }

  /** The folder with data and models was chosen and isn't there, as on a drive that isn't connected. */
  get storageAway(): string | undefined {
    const { scopedRoot } = this;
    return scopedRoot !== undefined && !existsSync(scopedRoot) ? scopedRoot : undefined;
  }

  /** The same for whatever was chosen. */
  get away(): string | undefined {
    const { stored, storageAway } = this;
    return (
      storageAway ?? (stored && !this.isDefault(stored.root) && !existsSync(stored.root) ? stored.root : undefined)
    );
  }

  isDefault(root: string): boolean {
    return samePath(root, this.defaultRoot, this.#platform);
  }
  isStored(root: string): boolean {
    const { stored } = this;
    return stored !== undefined && samePath(stored.root, root, this.#platform);
  }

  /** A root that this application may empty. */
  owns(root: string): boolean {
    return this.isDefault(root) || (this.isStored(root) && this.stored!.owned);
  }

  /** All folders outside the application's own in which it has made a runtime. */
  get made(): readonly MadeRoot[] {
    const { stored } = this;
    const made = this.#made.all;
    const listed = !stored?.owned || this.isDefault(stored.root) || this.#made.find(stored.root);
    return listed ? made : [...made, { root: stored.root, existing: stored.existing ?? [] }];
  }

  /** What an uninstall may remove outside the application's own folder. */
  get ownedRuntimeEntries(): string[] {
    return this.made.flatMap(ownEntries);
  }

  /**
   * Chooses where the next runtime is made. Data moves along only while there is none: a backend that is given another
   * folder would show the user an empty library. Data that can't be reached is there all the same, until somebody who was
   * told so chooses the usual place a second time. Throws for a folder that is somebody else's or can't be made.
   */
  choose(root: string, dataDir: string): void {
    const { stored, scopedRoot, storageAway } = this;
    const again = this.isStored(root) ? stored : undefined;
    // An empty folder in its place would hide what is on the drive.
    if (again && this.away === again.root) return;
    const inScopedRoot = scopedRoot !== undefined && samePath(dataDir, join(scopedRoot, 'data'), this.#platform);
    const keepsData = holdsFiles(dataDir) || (inScopedRoot && storageAway !== undefined);
    const givenUp = this.isDefault(root) && again !== undefined && storageAway !== undefined;
    const storage =
      keepsData && inScopedRoot && !givenUp && !samePath(scopedRoot, root, this.#platform) ? scopedRoot : undefined;
    if (this.isDefault(root)) {
      if (storage) this.#file.writeNow({ root, owned: true, scoped: false, storage });
      else rmSync(this.#file.path, { force: true });
    } else {
      const made = this.made.find((known) => samePath(known.root, root, this.#platform));
      this.#claim(root);
      const existing = made?.existing ?? again?.existing ?? existingRuntimeEntries(root);
      this.#file.writeNow({
        root: resolve(root),
        owned: made !== undefined,
        scoped: !keepsData || (inScopedRoot && !storage),
        ...(existing.length > 0 && { existing }),
        ...(storage && { storage }),
      });
    }
    if (stored && !stored.owned && !again) removeIfEmpty(stored.root);
  }

  /** From here on the folder is there: one that is missing later is out of reach, not new. */
  #claim(root: string): void {
    if (holdsStrangersFiles(root, this.#bundle)) throw refusal('runtime_location_occupied');
    try {
      // Folders above it are never made: where the system denies that they exist, Node would try for ever.
      if (!existsSync(root)) mkdirSync(root);
    } catch (error) {
      throw refusal('runtime_location_denied', { cause: error });
    }
  }

  /** Data and models lie in an earlier root; the runtime stays where it is. */
  useStorage(storage: string): void {
    const { stored } = this;
    if (stored && samePath(stored.root, storage, this.#platform)) this.#file.writeNow({ ...stored, scoped: true });
    else this.#file.writeNow({ ...(stored ?? { root: this.defaultRoot, owned: true }), scoped: false, storage });
  }

  /** The chosen root can't be used: the runtime is made in the usual place. */
  fallBack(): void {
    const storage = this.stored?.storage;
    if (!storage) return rmSync(this.#file.path, { force: true });
    this.#file.writeNow({ root: this.defaultRoot, owned: true, scoped: false, storage });
  }

  /** This application makes the runtime in the stored root. */
  own(): void {
    const { stored } = this;
    if (!stored || this.isDefault(stored.root)) return;
    this.#made.add(stored.root, stored.existing);
    if (!stored.owned) this.#file.writeNow({ ...stored, owned: true });
  }

  /** Somebody else's files have come into the picked folder before it was used. */
  get holdsStrangersFiles(): boolean {
    const { stored } = this;
    return stored !== undefined && !stored.owned && holdsStrangersFiles(stored.root, this.#bundle);
  }
}

function removeIfEmpty(folder: string): void {
  try {
    rmdirSync(folder);
  } catch {
    // Somebody uses it.
  }
}
