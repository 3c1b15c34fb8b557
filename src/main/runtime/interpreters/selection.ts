import { join, resolve } from 'node:path';
import * as v from 'valibot';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';

const selection = growing({
  pythonPath: absolutePath,
  /** What the host notes about its library has names of its own: see `backend/library-notes.ts`. */
  hasOwnNotes: ifSound(v.literal(true)),
});

/** The interpreter of the user's own that runs the backend in place of the managed runtime, if there is one. */
export class PythonRuntimeSelection {
  readonly #file: JsonFile<v.InferOutput<typeof selection> | undefined>;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'python-runtime-selection.json'), selection);
  }

  /** Read anew each time: a file that can't be used counts as no selection. */
  get pythonPath(): string | null {
    const selected = this.#read();
    return selected ? resolve(selected.pythonPath) : null;
  }

  /** False: an earlier version has chosen it. */
  get hasOwnNotes(): boolean {
    return this.#read()?.hasOwnNotes === true;
  }

  save(pythonPath: string): Promise<void> {
    return this.#file.write({ pythonPath: resolve(pythonPath), hasOwnNotes: true });
  }

  clear(): Promise<void> {
    return this.#file.remove();
  }

  #read(): v.InferOutput<typeof selection> | undefined {
    try {
      return this.#file.read();
    } catch {
      return undefined;
    }
  }
}
