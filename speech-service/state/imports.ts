/*
 * Keeps a list of recordings in one JSON file, with the sound of each beside it in the same
 * folder. Adding stores the sound before the entry, and removing drops the entry before the sound.
 * An interruption between the two steps therefore leaves a sound that no entry names, rather than
 * an entry without its sound.
 */
import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolderNow } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { removeDrafts } from '#node/files/replace-whole.ts';
import { growing, soundEntries, usually } from '#shared/utils/stored.ts';
import { phrase } from '../texts.ts';

/** A recording that may become a voice. */
const imported = growing({
  id: v.string(),
  name: v.string(),
  duration: v.number(),
  character: usually(v.string(), ''),
  description: usually(v.string(), ''),
  category: usually(v.string(), ''),
  created_at: v.number(),
  file: v.string(),
});
export type Import = v.InferOutput<typeof imported>;

/** The user's own recordings, newest first, with their sound in `imports`. */
export class Imports {
  readonly #folder: string;
  readonly #file: JsonFile<Import[]>;

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'imports');
    makeFolderNow(this.#folder);
    removeDrafts(this.#folder);
    this.#file = new JsonFile(this.#pathOf('imports.json'), [], soundEntries(imported), {
      holds: phrase('imported recordings'),
    });
  }

  get setAside() {
    return this.#file.setAside;
  }

  get list(): readonly Import[] {
    return this.#file.value;
  }

  /**
   * A field, so it is ready before the constructor's body runs, which already calls it.
   */
  #pathOf = (name: string) => join(this.#folder, name);

  find = (id: string) => this.list.find((one) => one.id === id);
  soundOf = ({ file }: Import) => this.#pathOf(file);

  /** `keep` puts the sound in its place. One that cannot be remembered leaves none behind. */
  async add(
    about: Omit<Import, 'id' | 'created_at' | 'file'>,
    ending: string,
    keep: (path: string) => Promise<unknown>,
  ) {
    const id = randomBytes(4).toString('hex');
    // The file is named after the id: `3fa90c1e` with the ending `.wav` becomes `3fa90c1e.wav`.
    // The time is in seconds, with a fraction.
    const entry: Import = { ...about, id, created_at: Date.now() / 1000, file: id + ending };
    try {
      await keep(this.soundOf(entry));
      await this.#file.change((list) => [entry, ...list]);
    } catch (error) {
      // Also reached when `keep` failed before it wrote anything; `force` lets a file that does
      // not exist pass.
      await rm(this.soundOf(entry), { force: true });
      throw error;
    }
    return entry;
  }

  async remove(entry: Import) {
    // Compared by id, so an older copy of the entry will do. If the list cannot be changed, this
    // throws and the sound stays.
    await this.#file.change((list) => list.filter(({ id }) => id !== entry.id));
    await rm(this.soundOf(entry), { force: true });
  }
}
