import { join, resolve } from 'node:path';
import type * as v from 'valibot';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';

const selection = growing({ pythonPath: absolutePath });

/** The interpreter of the user's own that runs the backend in place of the managed runtime, if there is one. */
export class PythonRuntimeSelection {
  readonly #file: JsonFile<v.InferOutput<typeof selection> | undefined>;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'python-runtime-selection.json'), selection);
  }

  /** Read anew each time: a file that can't be used counts as no selection. */
  get pythonPath(): string | null {
    try {
      const selected = this.#file.read();
      return selected ? resolve(selected.pythonPath) : null;
    } catch {
      return null;
    }
  }

  save(pythonPath: string): Promise<void> {
    return this.#file.write({ pythonPath: resolve(pythonPath) });
  }

  clear(): Promise<void> {
    return this.#file.remove();
  }
}
