import { join } from 'node:path';
import { JsonFile, recordOf } from '#node/files/json-file.ts';
import type { Choices } from './choices.ts';
import { fullPath, portablePath } from './portable-path.ts';

/** The same choices, with the path of each models folder written another way. */
function withPaths<T extends Choices>(choices: T, write: (path: string) => string): T {
  const { models_dir, local_models } = choices;
  const written = Object.entries(local_models ?? {}).map(([engine, path]) => [engine, write(path)]);
  return {
    ...choices,
    ...(models_dir && { models_dir: write(models_dir) }),
    ...(local_models && { local_models: Object.fromEntries(written) as Record<string, string> }),
  };
}

/** `prefs.json`. The application writes keys of its own into it, also while the service runs: they stay. */
export class Preferences {
  readonly #dataDir: string;
  readonly #file: JsonFile<Choices>;

  constructor(dataDir: string) {
    this.#dataDir = dataDir;
    this.#file = new JsonFile<Choices>(join(dataDir, 'prefs.json'), {}, recordOf(), { holds: null });
    const stored = this.#file.value;
    // Earlier versions stored whole paths.
    if (JSON.stringify(this.#toStored(stored)) !== JSON.stringify(stored)) {
      this.change({}).catch((error: unknown) => console.error('Could not rewrite the paths of models', error));
    }
  }

  #toStored = (choices: Choices) => withPaths(choices, (path) => portablePath(this.#dataDir, this.#toFull(path)));
  #toFull = (path: string) => fullPath(this.#dataDir, path);

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  get choices(): Readonly<Choices> {
    return withPaths(this.#file.value, this.#toFull);
  }

  /** What the new choices follow from is read only when their turn has come. */
  async change(choices: Choices | ((before: Readonly<Choices>) => Choices)) {
    await this.#file.change(() => {
      const before = withPaths(this.#file.read(), this.#toFull);
      return this.#toStored({ ...before, ...(typeof choices === 'function' ? choices(before) : choices) });
    });
  }
}
