import { join, resolve } from 'node:path';
import * as v from 'valibot';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import { samePath } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, soundList } from '#shared/utils/stored.ts';
import { RUNTIME_ENTRIES } from './runtime-entries.ts';

const madeRoot = growing({
  root: absolutePath,
  /** Entries that were there before: somebody else's, never to be removed. */
  existing: soundList(v.string()),
});
export type MadeRoot = v.InferOutput<typeof madeRoot>;

const madeRoots = soundList(madeRoot);

/** Of a runtime in a folder that held something before, only what was added. */
export const ownEntries = ({ root, existing }: MadeRoot): string[] =>
  RUNTIME_ENTRIES.filter((entry) => !existing.includes(entry)).map((entry) => join(root, entry));

/** Every folder outside the application's own in which it has made a runtime, also after that went elsewhere. */
export class MadeRoots {
  readonly #file: JsonFile<MadeRoot[] | undefined>;
  readonly #platform: NodeJS.Platform;

  constructor(userData: string, platform: NodeJS.Platform) {
    this.#file = hostFile(join(userData, 'runtime-folders.json'), madeRoots);
    this.#platform = platform;
  }

  get all(): MadeRoot[] {
    try {
      return this.#file.read() ?? [];
    } catch {
      return [];
    }
  }

  find(root: string): MadeRoot | undefined {
    return this.all.find((made) => samePath(made.root, root, this.#platform));
  }

  add(root: string, existing: string[] = []): void {
    if (!this.find(root)) this.#file.writeNow([...this.all, { root: resolve(root), existing }]);
  }
}
