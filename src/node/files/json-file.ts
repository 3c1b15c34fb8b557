import { copyFileSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, type Stats, statSync } from 'node:fs';
import { rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isRecord, valueIn } from '#shared/utils/parse-record.ts';
import type { UnknownTo } from '#shared/wire/unknown-fields.ts';
import { noteDamage } from './damages.ts';
import { makeFolder, makeFolderNow } from './make-folder.ts';
import { replaceNow, replaceWhole } from './replace-whole.ts';
import { Reserve } from './reserve.ts';

/** What can be used of a stored value. It fails when nothing can. */
type Form<T> = v.GenericSchema<unknown, T>;

interface JsonFileOptions {
  /**
   * What people lose with it, as a part of a sentence; null where they miss nothing, or hear of it in another way. Without
   * it, nothing is read before somebody asks.
   */
  holds?: string | null;
  /** Without it something harmful would be done: a damaged one stays in its place, and fails whoever reads it. */
  isVital?: boolean;
  /** Called when a damaged file was put aside. */
  damaged?: () => void;
  mode?: number;
  /** For files that people read, too; else everything stands in one line. */
  indent?: number;
}

/** So old may be what is told of the file, after somebody has put another one in its place. */
const TOLD_MS = 1000;
/** A file that is being copied into its place can't be read until it is whole. */
const COPYING = { looks: 20, pauseMs: 150 };

interface Known<T> {
  value: T;
  /** The file that it was read from or written to; undefined while there was none. */
  print: string | undefined;
}

/**
 * One JSON document on disk. A reader finds the old or the new one, never half of either. What others put in its place, such
 * as a copy from a backup, counts from then on.
 */
export class JsonFile<T = unknown> {
  readonly path: string;
  readonly #mode: number;
  readonly #indent: number | undefined;
  /** When damaged files were lately put aside. */
  readonly #asides: number[] = [];
  readonly #reserve: Reserve;
  readonly #load: (initial?: T) => T;
  #known: Known<T> | undefined;
  /** When it was last compared with the file. */
  #compared = 0;
  readonly #inTurn = createTurns();

  constructor(
    path: string,
    initial: NoInfer<T>,
    form: Form<T>,
    { holds, isVital = false, damaged, mode = 0o666, indent }: JsonFileOptions = {},
  ) {
    this.path = path;
    this.#mode = mode;
    this.#indent = indent;
    this.#reserve = new Reserve(path);
    const note = (time: number) => {
      this.#asides.push(time);
      if (holds) noteDamage(asideOf(path, time), { holds, time });
    };
    const tell = (time: number) => {
      note(time);
      damaged?.();
    };
    this.#load = (otherwise = initial) => load(path, otherwise, form, mode, isVital ? undefined : tell);
    if (holds === undefined) return;
    for (const time of findAsides(path)) note(time);
    this.#learn();
  }

  /** How many damaged files lately lay in its place. */
  get setAside(): number {
    return this.#asides.length;
  }

  get lastSetAside(): number | undefined {
    return this.#asides.length > 0 ? Math.max(...this.#asides) : undefined;
  }

  /** Whoever was told of a damaged file has had time to rescue what is in it. */
  dropOldAsides() {
    for (const time of asidesOf(this.path))
      if (time < Date.now() - NEWS_MS) rmSync(asideOf(this.path, time), { force: true });
  }

  get value(): T {
    if (!this.#known) return this.#learn();
    if (Math.abs(Date.now() - this.#compared) > TOLD_MS)
      try {
        this.#compare();
      } catch {
        // Whoever changes it hears of that.
      }
    return this.#known.value;
  }

  /** As it is on disk now, where another program may have written meanwhile. */
  read(): T {
    return this.#load();
  }

  /** Changes follow one another. One that cannot be written has not happened. */
  change<Next extends T>(
    edit: (value: T) => Next,
    /** Nobody gives it: a field that the form doesn't know, and that nobody would read again, fails the type check here. */
    ..._odd: [UnknownTo<Next, T>] extends [never] ? [] : [UnknownTo<Next, T>]
  ): Promise<void> {
    return this.#inTurn(async () => {
      for (let looks = 1; !this.#compare(); looks++)
        if (looks < COPYING.looks) await sleep(COPYING.pauseMs);
        else this.#learn(this.#known?.value);
      const before = this.value;
      const changed = edit(before);
      if (changed === before) return;
      const text = this.#text(changed);
      const print = await this.#replace(text).catch(async (error: NodeJS.ErrnoException) => {
        if (error.code !== 'ENOSPC' || !isShorter(changed, before)) throw error;
        await this.#reserve.release();
        return await this.#replace(text);
      });
      this.#known = { value: changed, print };
      if (Array.isArray(changed)) await this.#reserve.hold(Buffer.byteLength(text));
    });
  }

  /** Whatever was there before. The value as it is now; of several writes the last one stays. */
  write(value: T): Promise<void> {
    const text = this.#text(value);
    return this.#inTurn(async () => {
      await this.#replace(text);
      this.#known = undefined;
    });
  }

  /** Holds up the whole program until it is done: for what must be on the disk even if that ends right after. */
  writeNow(value: T): void {
    makeFolderNow(dirname(this.path));
    replaceNow(this.path, this.#text(value), this.#mode);
    this.#known = undefined;
  }

  /** Also waits for writes that were asked for before. Nothing of it stays, however damaged. */
  remove(): Promise<void> {
    return this.#inTurn(async () => {
      await rm(this.path, { force: true });
      this.#known = undefined;
      for (const time of asidesOf(this.path)) await rm(asideOf(this.path, time), { force: true });
    });
  }

  /** Takes what lies there now. Where that can't be read, it is put aside for `otherwise`. */
  #learn(otherwise?: T): T {
    this.#compared = Date.now();
    const print = printOf(this.path);
    const value = this.#load(otherwise);
    this.#known = { value, print };
    return value;
  }

  /** Takes over what others have put in its place; false while that can't be read. */
  #compare(): boolean {
    this.#compared = Date.now();
    const print = printOf(this.path);
    // One that has gone has left nothing that could be lost by writing it again.
    if (!this.#known || print === undefined || print === this.#known.print) return true;
    if (valueIn(readFileSync(this.path, 'utf8')) === undefined) return false;
    this.#learn(this.#known.value);
    return true;
  }

  async #replace(text: string): Promise<string> {
    await makeFolder(dirname(this.path));
    return await replaceWhole(this.path, async (draft) => {
      await writeFile(draft, text, { mode: this.#mode });
      return fingerprint(await stat(draft));
    });
  }

  #text(value: T): string {
    const text = JSON.stringify(value, null, this.#indent);
    return this.#indent === undefined ? text : `${text}\n`;
  }
}

/** Some disks give a file another number each time that they are asked, so that doesn't count. */
const fingerprint = ({ size, mtimeMs }: Stats) => `${size} ${mtimeMs}`;

function printOf(path: string): string | undefined {
  const facts = statSync(path, { throwIfNoEntry: false });
  return facts && fingerprint(facts);
}

const isShorter = (list: unknown, before: unknown) =>
  Array.isArray(list) && Array.isArray(before) && list.length < before.length;

function load<T>(path: string, initial: T, form: Form<T>, mode: number, tell?: (time: number) => void): T {
  let content: string;
  try {
    content = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return initial;
    throw error;
  }
  const stored = valueIn(content);
  const { success, output } = v.safeParse(form, stored);
  const isRead = success && stored !== undefined;
  if (isRead && isWhole(output, stored)) return output;
  if (!tell) throw new Error(`${path} is damaged`);
  // Never overwrite what somebody may still want to rescue.
  const time = Date.now();
  const aside = asideOf(path, time);
  const holdsSome = isRead && Array.isArray(output) && output.length > 0;
  if (holdsSome) replaceDamaged(path, aside, JSON.stringify(output), mode);
  else renameSync(path, aside);
  tell(time);
  return holdsSome ? output : initial;
}

/** Whether no entry is lacking. A form with a usual value for everything reads something into anything. */
const isWhole = (read: unknown, stored: unknown) =>
  Array.isArray(read) ? Array.isArray(stored) && read.length === stored.length : !isRecord(read) || isRecord(stored);

/** On a full disk all stays as it is, and the next start tries again. */
function replaceDamaged(path: string, aside: string, content: string, mode: number) {
  try {
    copyFileSync(path, aside);
    replaceNow(path, content, mode);
  } catch {
    rmSync(aside, { force: true });
  }
}

const ASIDE = '.unreadable-';
export const isAside = (name: string): boolean => /\.unreadable-\d+$/.test(name);
const asideOf = (path: string, time: number) => `${path}${ASIDE}${time}`;
/** Long enough to be heard of, also when the service starts again meanwhile. */
const NEWS_MS = 86_400_000;

const findAsides = (path: string) => asidesOf(path).filter((time) => time > Date.now() - NEWS_MS);

function asidesOf(path: string): number[] {
  const name = basename(path) + ASIDE;
  const folder = dirname(path);
  return (existsSync(folder) ? readdirSync(folder) : [])
    .filter((other) => other.startsWith(name))
    .map((other) => Number(other.slice(name.length)));
}
