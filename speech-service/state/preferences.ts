import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { type Choices, choices } from './choices.ts';
import { fullPath, portablePath } from './portable-path.ts';

const stored = v.custom<Readonly<Record<string, unknown>>>(isRecord);

/** The same choices, with the path of each models folder written another way. */
function withPaths(chosen: Choices, write: (path: string) => string): Choices {
  const { models_dir, local_models } = chosen;
  const written = Object.entries(local_models ?? {}).map(([engine, path]) => [engine, write(path)]);
  return {
    ...chosen,
    ...(models_dir && { models_dir: write(models_dir) }),
    ...(local_models && { local_models: Object.fromEntries(written) as Record<string, string> }),
  };
}

/** What was chosen anew, with whatever beside it couldn't be read. */
function withUnread(stored: unknown, read: unknown, chosen: unknown): unknown {
  if (!isRecord(stored) || !isRecord(read) || !isRecord(chosen)) return chosen;
  const unread = Object.entries(stored).filter(([name]) => read[name] === undefined);
  const anew = Object.entries(chosen).map(([name, one]) => [name, withUnread(stored[name], read[name], one)]);
  return Object.fromEntries([...unread, ...anew]) as unknown;
}

/**
 * `prefs.json`. The application writes keys of its own into it, also while the service runs: they stay. So does what can't be
 * read here, until somebody chooses anew.
 */
export class Preferences {
  readonly #dataDir: string;
  readonly #file: JsonFile<v.InferOutput<typeof stored>>;
  #known: { stored: object; choices: Choices } | undefined;

  constructor(dataDir: string) {
    this.#dataDir = dataDir;
    this.#file = new JsonFile(join(dataDir, 'prefs.json'), {}, stored, { holds: null });
    // Earlier versions stored whole paths.
    const { models_dir, local_models } = v.parse(choices, this.#file.value);
    const paths = { ...(models_dir && { models_dir }), ...(local_models && { local_models }) };
    if (!sameJson(this.#toStored(paths), paths))
      this.change(paths).catch((error: unknown) => console.error('Could not rewrite the paths of models', error));
  }

  #toStored = (chosen: Choices) => withPaths(chosen, (path) => portablePath(this.#dataDir, this.#toFull(path)));
  #toFull = (path: string) => fullPath(this.#dataDir, path);
  #read = (from: object): Choices => withPaths(v.parse(choices, from), this.#toFull);

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  get choices(): Readonly<Choices> {
    const { value } = this.#file;
    if (this.#known?.stored !== value) this.#known = { stored: value, choices: this.#read(value) };
    return this.#known.choices;
  }

  /** What is undefined is chosen no more. What the new choices follow from is read only when their turn has come. */
  async change(changes: Choices | ((before: Readonly<Choices>) => Choices)) {
    await this.#file.change(() => {
      const before = this.#file.read();
      const read = this.#read(before);
      const chosen = this.#toStored(typeof changes === 'function' ? changes(read) : changes);
      return { ...before, ...(withUnread(before, read, chosen) as Choices) };
    });
  }
}
