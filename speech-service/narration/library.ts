import { readFileSync } from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { makeFolder } from '#node/files/make-folder.ts';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { growing, soundEntries, word } from '#shared/utils/stored.ts';
import type { Service } from '../service.ts';
import { phrase } from '../texts.ts';
import { type FinishedBook, finishedBook } from './finished.ts';
import type { Order } from './order.ts';
import { KeptFolder } from './kept-folder.ts';
import { Stretches } from './stretches.ts';

/** A book that is not finished. */
const unfinished = growing({
  job_id: v.string(),
  type: word<Order['type']>(),
  title: v.string(),
  created_at: v.number(),
  /** A line for each, with the files of its parts. Not all of them are there yet. */
  chapters: v.string(),
});
export type Unfinished = v.InferOutput<typeof unfinished>;

const MOST_UNFINISHED = 30;
/** A book that came from another computer has a folder of its own, by whose name it can go again. */
const SOUND = /^(books|chapters)\/((?:[0-9a-f-]{36}\/)?[^/\\]+\.(?:m4b|mp3|wav))$/;
const ORDER = /^[0-9a-f-]{36}\.json$/;

/** Finished books, and all that makes it possible to go on with the others. */
export class Library {
  readonly books: KeptFolder;
  readonly chapters: KeptFolder;
  readonly stretches: Stretches;
  readonly covers: KeptFolder;
  readonly #orders: string;
  readonly #unfinished: JsonFile<Unfinished[]>;
  readonly #finished: JsonFile<FinishedBook[]>;

  constructor(dataDir: string) {
    const folder = join(dataDir, 'narration');
    this.books = new KeptFolder(join(dataDir, 'outputs', 'books'));
    this.chapters = new KeptFolder(join(folder, 'chapters'), { bytes: 6 * GIB, days: 0 });
    this.stretches = new Stretches(this.chapters, new KeptFolder(join(folder, 'stretches')));
    this.covers = new KeptFolder(join(folder, 'covers'), { bytes: GIB / 4, days: 180 });
    this.#orders = join(folder, 'orders');
    this.#unfinished = new JsonFile(join(folder, 'unfinished.json'), [], soundEntries(unfinished), {
      holds: phrase('unfinished audiobooks'),
    });
    this.#finished = new JsonFile(join(dataDir, 'outputs', 'finished-books.json'), [], soundEntries(finishedBook), {
      holds: phrase('finished audiobooks'),
    });
  }

  /** The last one first. */
  get finished(): readonly FinishedBook[] {
    return this.#finished.value;
  }

  /** A book that was made again under its old number is listed once. */
  keepFinished = (book: FinishedBook): Promise<void> =>
    this.#finished.change((list) => [book, ...list.filter(({ job_id }) => job_id !== book.job_id)]);

  /** Its file stays: somebody may have it open, or be listening to it. */
  forgetFinished = (id: string): Promise<void> =>
    this.#finished.change((list) => list.filter(({ job_id }) => job_id !== id));

  get unfinished(): readonly Unfinished[] {
    return this.#unfinished.value;
  }

  /** The file behind a name by which the sound of a book or of a chapter is asked for. */
  soundAt(place: string): string | undefined {
    const [, folder, name = ''] = SOUND.exec(place) ?? [];
    const kept = folder === 'books' ? this.books : this.chapters;
    return name && kept.has(name) ? kept.pathOf(name) : undefined;
  }

  #pathOf = (id: string) => join(this.#orders, `${id}.json`);

  /** The order of an unfinished book; `undefined` when there is none, or it is damaged. */
  orderOf(id: string): Order | undefined {
    const entry = this.unfinished.find(({ job_id }) => job_id === id);
    if (!entry || !ORDER.test(`${id}.json`)) return undefined;
    try {
      return JSON.parse(readFileSync(this.#pathOf(id), 'utf8')) as Order;
    } catch {
      return undefined;
    }
  }

  /** Keeps an order until its book is finished. It takes the place of earlier ones for the same book. */
  async begin(entry: Unfinished, order: Order, running: (id: string) => boolean): Promise<void> {
    await makeFolder(this.#orders);
    await replaceWhole(this.#pathOf(entry.job_id), (draft) => writeFile(draft, JSON.stringify(order)));
    await this.#keep((list) => {
      const others = list.filter((other) => running(other.job_id) || !isSameBook(other, entry));
      return [entry, ...others.filter(({ job_id }) => job_id !== entry.job_id)].slice(0, MOST_UNFINISHED);
    });
  }

  finish = (id: string): Promise<void> => this.#keep((list) => list.filter(({ job_id }) => job_id !== id));

  async #keep(edit: (list: Unfinished[]) => Unfinished[]) {
    let before: readonly Unfinished[] = [];
    await this.#unfinished.change((list) => edit((before = list)));
    const kept = new Set(this.unfinished.map(({ job_id }) => job_id));
    for (const { job_id } of before) if (!kept.has(job_id)) await rm(this.#pathOf(job_id), { force: true });
  }

  /** Removes what nothing needs any more, once there is much of it. Finished books are people's work and stay. */
  async tidy(): Promise<void> {
    // Nobody knows what a damaged list still needed. Its news lasts long enough to rescue it.
    if (this.#unfinished.setAside > 0) return;
    const chapters = this.unfinished.flatMap((entry) => entry.chapters.split(/\s/));
    const covers = this.unfinished.flatMap(({ job_id }) => this.orderOf(job_id)?.binding.cover ?? []);
    await this.chapters.tidy(new Set(chapters));
    await this.covers.tidy(new Set(covers));
  }
}

/** It is no failure of a book when this fails. */
export const tidyLibrary = ({ library, journal }: Service): Promise<void> =>
  library.tidy().catch((error: Error) => journal.write(`Old books stay: ${error.message}`));

/** Volumes of a series may share a chapter, such as their opening credits. */
function isSameBook(one: Unfinished, other: Unfinished): boolean {
  if (one.type !== other.type) return false;
  const [chapters, others] = [one.chapters.split('\n'), other.chapters.split('\n')];
  const known = new Set(others);
  const shared = chapters.filter((chapter) => known.has(chapter)).length;
  const named = one.title.trim().toLowerCase();
  if (named && named === other.title.trim().toLowerCase()) return shared > 0 || chapters.length === others.length;
  return shared * 2 > Math.max(chapters.length, others.length);
}
