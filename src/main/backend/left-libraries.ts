import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import { isLibrary } from '#main/files/library.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound, soundList } from '#shared/utils/stored.ts';
import type { NotesPrefix } from './library-notes.ts';

const leftLibrary = growing({
  path: absolutePath,
  /** It was out of reach, and somebody went on without it. */
  missed: ifSound(v.literal(true)),
  /** The folder chosen for runtime and data together, when the library lies in one: models lie there, too. */
  root: ifSound(absolutePath),
});
export type LeftLibrary = v.InferOutput<typeof leftLibrary>;

/** The data folders that were in use before another one, and may still hold somebody's work. */
export class LeftLibraries {
  readonly #file: JsonFile<LeftLibrary[] | undefined>;
  /** Picked by somebody who wanted to move there. Unless it is opened, it is forgotten with the next start. */
  #picked: LeftLibrary | undefined;

  constructor(userData: string, prefix: NotesPrefix = '') {
    this.#file = hostFile(join(userData, `${prefix}left-libraries.json`), soundList(leftLibrary));
  }

  get all(): readonly LeftLibrary[] {
    const kept = this.#kept;
    const picked = this.#picked;
    return picked && !kept.some(({ path }) => samePath(path, picked.path)) ? [picked, ...kept] : kept;
  }

  offer = (path: string) => void (this.#picked = { path });
  add = (library: LeftLibrary) => this.#file.write([library, ...this.#without(library.path)]);
  remove = async (path: string) => {
    if (this.#picked && samePath(this.#picked.path, path)) this.#picked = undefined;
    await this.#file.write(this.#without(path));
  };

  get #kept(): readonly LeftLibrary[] {
    return this.#file.read() ?? [];
  }

  #without = (path: string) => this.#kept.filter((library) => !samePath(library.path, path));
}

/** Without holding up the application: a network drive that is away may take minutes to say so. */
export const isThere = async ({ path }: LeftLibrary): Promise<boolean> =>
  isLibrary(path, await readdir(path).catch(() => []));
