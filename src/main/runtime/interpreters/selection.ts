import { isAbsolute, join, resolve } from 'node:path';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';

/** The interpreter of the user's own that runs the backend in place of the managed runtime, if there is one. */
export class PythonRuntimeSelection {
  readonly #file: JsonFile;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'python-runtime-selection.json'));
  }

  /** Read anew each time: a file that can't be used counts as no selection. */
  get pythonPath(): string | null {
    try {
      const { pythonPath } = (this.#file.read() ?? {}) as { pythonPath?: unknown };
      return typeof pythonPath === 'string' && isAbsolute(pythonPath) ? resolve(pythonPath) : null;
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
