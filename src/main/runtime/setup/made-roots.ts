import { isAbsolute, join, resolve } from 'node:path';
import { hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { RUNTIME_ENTRIES } from './runtime-entries.ts';

export interface MadeRoot {
  root: string;
  /** Entries that were there before: somebody else's, never to be removed. */
  existing: string[];
}

/** Of a runtime in a folder that held something before, only what was added. */
export const ownEntries = ({ root, existing }: MadeRoot): string[] =>
  RUNTIME_ENTRIES.filter((entry) => !existing.includes(entry)).map((entry) => join(root, entry));

/** Every folder outside the application's own in which it has made a runtime, also after that went elsewhere. */
export class MadeRoots {
  readonly #file: JsonFile;
  readonly #platform: NodeJS.Platform;

  constructor(userData: string, platform: NodeJS.Platform) {
    this.#file = hostFile(join(userData, 'runtime-folders.json'));
    this.#platform = platform;
  }

  get all(): MadeRoot[] {
    let value: unknown;
    try {
      value = this.#file.read();
    } catch {
      return [];
    }
    if (!Array.isArray(value)) return [];
    return (value as (Partial<Record<keyof MadeRoot, unknown>> | null)[]).flatMap((entry) => {
      const { root, existing } = entry ?? {};
      if (typeof root !== 'string' || !isAbsolute(root) || !Array.isArray(existing)) return [];
      return [{ root, existing: existing.filter((name) => typeof name === 'string') }];
    });
  }

  find(root: string): MadeRoot | undefined {
    return this.all.find((made) => samePath(made.root, root, this.#platform));
  }

  add(root: string, existing: string[] = []): void {
    if (!this.find(root)) this.#file.writeNow([...this.all, { root: resolve(root), existing }]);
  }
}
