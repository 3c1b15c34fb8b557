import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { replaceWhole } from './draft.ts';

/** One JSON document on disk. A reader finds the old or the new one, never half of either. */
export class JsonFile<T> {
  /** How many damaged files lately lay in its place. */
  readonly setAside: number;
  readonly #path: string;
  readonly #load: () => T;
  readonly #mode: number;
  #value: T;
  #last: Promise<unknown> = Promise.resolve();

  constructor(path: string, initial: T, fits: (value: unknown) => value is T, mode = 0o666) {
    this.#path = path;
    this.#mode = mode;
    this.#load = () => load(path, initial, fits);
    this.#value = this.#load();
    this.setAside = countAside(path);
  }

  get value(): T {
    return this.#value;
  }

  /** As it is on disk now, where another program may have written meanwhile. */
  read(): T {
    return this.#load();
  }

  /** Changes follow one another. One that cannot be written has not happened. */
  change(edit: (value: T) => T): Promise<void> {
    const done = this.#last.then(async () => {
      const changed = edit(this.#value);
      await this.#write(JSON.stringify(changed));
      this.#value = changed;
    });
    this.#last = done.catch(() => {});
    return done;
  }

  async #write(content: string) {
    await mkdir(dirname(this.#path), { recursive: true });
    await replaceWhole(this.#path, (draft) => writeFile(draft, content, { mode: this.#mode }));
  }
}

function load<T>(path: string, initial: T, fits: (value: unknown) => value is T): T {
  let content: string;
  try {
    content = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return initial;
    throw error;
  }
  try {
    const value: unknown = JSON.parse(content);
    if (fits(value)) return value;
  } catch {
    // Set aside below.
  }
  // Never overwrite what somebody may still want to rescue.
  mkdirSync(dirname(path), { recursive: true });
  renameSync(path, `${path}${ASIDE}${Date.now()}`);
  return initial;
}

const ASIDE = '.unreadable-';
/** Long enough to be heard of, also when the service starts again meanwhile. */
const NEWS_MS = 86_400_000;

function countAside(path: string) {
  const name = basename(path) + ASIDE;
  const since = Date.now() - NEWS_MS;
  const folder = dirname(path);
  return (existsSync(folder) ? readdirSync(folder) : []).filter(
    (other) => other.startsWith(name) && Number(other.slice(name.length)) > since,
  ).length;
}

/** For a file that only this service writes: its rows are taken as they are. */
export const isListOf = <Row>(value: unknown): value is Row[] => Array.isArray(value);
