import { readdirSync, rmSync } from 'node:fs';
import { basename, isAbsolute, join, resolve } from 'node:path';
import { samePath } from '#main/data/paths.ts';
import { JsonFile } from '#main/files/json-file.ts';

/** The folders of a runtime inside its root. */
export const RUNTIME_ENTRIES: readonly string[] = ['project', '.uv-cache', '.python', '.tmp', 'tmp', '.wheel-prefetch'];
/** What file managers leave in a folder makes it nobody's. */
const FOLDER_METADATA = new Set(['.ds_store', '.localized', 'desktop.ini', 'thumbs.db']);

const CHOSEN_FOLDER = 'Ondrelle';

export interface RuntimeLocation {
  /** The folder that holds the runtime. */
  root: string;
  /** This application has made the runtime there, so it may remove it. */
  owned: boolean;
  /** The backend's data, models and temporary files lie there too. */
  scoped: boolean;
  /** Entries that were there when the folder was picked: somebody else's, never to be removed. */
  existing?: string[];
  /** An earlier root that still holds data and models: only the runtime has moved. */
  storage?: string;
}

/** A picked folder of this application's name is the root itself; in any other one it gets a folder of its own. */
export const selectedRuntimeRoot = (parent: string): string =>
  basename(resolve(parent)).toLowerCase() === CHOSEN_FOLDER.toLowerCase()
    ? resolve(parent)
    : join(resolve(parent), CHOSEN_FOLDER);

/** Undefined for a folder that can't be read; one that isn't there holds nothing. */
function contents(folder: string): string[] | undefined {
  try {
    return readdirSync(folder).filter((name) => !FOLDER_METADATA.has(name.toLowerCase()));
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : undefined;
  }
}

export const holdsFiles = (folder: string): boolean => contents(folder)?.length !== 0;

/** In doubt all of them: then nothing is removed. */
export function existingRuntimeEntries(root: string): string[] {
  const names = contents(root)?.map((name) => name.toLowerCase());
  return RUNTIME_ENTRIES.filter((entry) => !names || names.includes(entry));
}

/** Where the runtime lies, as it was chosen at the first start. */
export class RuntimeLocationStore {
  readonly defaultRoot: string;
  readonly #file: JsonFile;
  readonly #platform: NodeJS.Platform;

  constructor(userData: string, platform: NodeJS.Platform) {
    this.defaultRoot = join(userData, 'runtime');
    this.#file = new JsonFile(join(userData, 'runtime-location.json'));
    this.#platform = platform;
  }

  /** Undefined: nothing was chosen. */
  get stored(): RuntimeLocation | undefined {
    let value: Partial<Record<keyof RuntimeLocation, unknown>>;
    try {
      value = (this.#file.read() ?? {}) as typeof value;
    } catch {
      return undefined;
    }
    const { root, owned, scoped, existing, storage } = value;
    if (typeof root !== 'string' || !isAbsolute(root)) return undefined;
    return {
      root,
      owned: owned === true,
      scoped: scoped === true,
      ...(Array.isArray(existing) && { existing: existing.filter((name) => typeof name === 'string') }),
      ...(typeof storage === 'string' && isAbsolute(storage) && { storage }),
    };
  }

  get root(): string {
    return this.stored?.root ?? this.defaultRoot;
  }

  /** Whose `data`, `models` and `tmp` the backend uses, unless its settings name others. */
  get scopedRoot(): string | undefined {
    const { stored } = this;
    return stored?.scoped ? stored.root : stored?.storage;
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

  /** What an uninstall may remove outside the application's own folder. */
  get ownedRuntimeEntries(): string[] {
    const { stored } = this;
    if (!stored?.owned || this.isDefault(stored.root)) return [];
    return RUNTIME_ENTRIES.filter((entry) => !stored.existing?.includes(entry)).map((entry) =>
      join(stored.root, entry),
    );
  }

  /**
   * Chooses where the next runtime is made. Data moves along only while there is none: a backend that is given another
   * folder would show the user an empty library.
   */
  choose(root: string, dataDir: string): void {
    const { stored, scopedRoot } = this;
    const again = this.isStored(root) ? stored : undefined;
    const keepsData = holdsFiles(dataDir);
    const inScopedRoot = scopedRoot !== undefined && samePath(dataDir, join(scopedRoot, 'data'), this.#platform);
    const storage = keepsData && inScopedRoot && !samePath(scopedRoot, root, this.#platform) ? scopedRoot : undefined;
    if (this.isDefault(root) && !storage) return rmSync(this.#file.path, { force: true });
    const existing = again ? again.existing : existingRuntimeEntries(root);
    this.#file.writeNow({
      root: resolve(root),
      owned: this.isDefault(root) || again?.owned === true,
      scoped: !this.isDefault(root) && (!keepsData || (inScopedRoot && !storage)),
      ...(existing?.length && !this.isDefault(root) && { existing }),
      ...(storage && { storage }),
    } satisfies RuntimeLocation);
  }

  /** The chosen root can't be used: the runtime is made in the usual place. */
  fallBack(): void {
    const storage = this.stored?.storage;
    if (!storage) return rmSync(this.#file.path, { force: true });
    this.#file.writeNow({ root: this.defaultRoot, owned: true, scoped: false, storage } satisfies RuntimeLocation);
  }

  /** This application makes the runtime in the stored root. */
  own(): void {
    const { stored } = this;
    if (stored && !stored.owned) this.#file.writeNow({ ...stored, owned: true });
  }

  /** A folder that was picked and never used holds files of somebody else. */
  get holdsUnownedFiles(): boolean {
    const { stored } = this;
    return stored !== undefined && !stored.owned && !stored.existing && holdsFiles(stored.root);
  }
}
