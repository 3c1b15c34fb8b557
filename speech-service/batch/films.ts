import { JsonFile, listOf } from '#node/files/json-file.ts';
import type { BatchJob, BatchProgress } from '#shared/wire/batch.ts';
import { mkdir, rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Upload } from '../http/upload.ts';
import { notFound } from '../refusal.ts';
import type { BegunJob } from '../state/jobs.ts';

/** A film in the queue, with the dubs that are made of it. */
export interface BatchFilm extends Omit<BatchJob, 'progress' | 'outputs' | 'retry_ready' | 'voice_gone'> {
  /** The name of its file. */
  film: string;
  /** As it was chosen: a saved voice, "preset:…", or none for the speakers' own. */
  voice: string;
  preserve_bg: boolean;
  /** The finished dubs: a file for each language. */
  outputs: Readonly<Record<string, string>>;
  /** How often in a row the service broke down while it worked on this film. */
  breakdowns?: number;
}

type Listed = Pick<BatchFilm, 'id' | 'filename' | 'status' | 'created_at' | 'film' | 'voice' | 'preserve_bg'>;

const soundFilms = listOf<Listed>({
  id: ['string'],
  filename: ['string'],
  status: ['string'],
  created_at: ['number'],
  film: ['string'],
  voice: ['string'],
  preserve_bg: ['boolean'],
});

export const isActive = ({ status }: BatchFilm) => status === 'queued' || status === 'running';

export const missingLanguages = ({ langs, outputs }: BatchFilm) =>
  langs.filter((code) => !Object.hasOwn(outputs, code));

/** The films that were given to the queue, in the order in which they are dubbed. */
export class BatchFilms {
  readonly #folder: string;
  readonly #file: JsonFile<BatchFilm[]>;
  #list: readonly BatchFilm[];
  /** What is at work now. It may have been cancelled already and still be ending. */
  current: { id: string; job: BegunJob; progress?: BatchProgress } | undefined;

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'batch');
    const path = join(this.#folder, 'films.json');
    this.#file = new JsonFile<BatchFilm[]>(path, [], (value) => soundFilms(value) as BatchFilm[] | undefined, {
      holds: 'films in the dubbing queue',
    });
    this.#list = this.#file.value;
  }

  get list(): readonly BatchFilm[] {
    return this.#list;
  }

  find = (id: string) => this.#list.find((film) => film.id === id);

  require(id: string | undefined): BatchFilm {
    const film = this.find(id ?? '');
    if (!film) throw notFound('Dub');
    return film;
  }

  pathOf = ({ id }: Pick<BatchFilm, 'id'>, name: string) => join(this.#folder, id, name);

  /** Takes the file of a film out of the call that brought it. */
  async add(video: Upload, film: Omit<BatchFilm, 'film' | 'filename'>): Promise<void> {
    const ending = extname(video.name).toLowerCase();
    const name = `film${/^\.\w{1,5}$/.test(ending) ? ending : ''}`;
    await mkdir(join(this.#folder, film.id), { recursive: true });
    try {
      await video.keepAs(this.pathOf(film, name));
      await this.#change((list) => [...list, { ...film, filename: video.name, film: name }]);
    } catch (error) {
      await this.remove(film);
      throw error;
    }
  }

  note = (id: string, facts: Partial<BatchFilm>) =>
    this.#change((list) => list.map((film) => (film.id === id ? { ...film, ...facts } : film)));

  /** Puts one at the end of the queue. */
  moveToEnd = (id: string, facts: Partial<BatchFilm>) =>
    this.#change((list) => [
      ...list.filter((film) => film.id !== id),
      ...list.flatMap((film) => (film.id === id ? { ...film, ...facts } : [])),
    ]);

  async remove({ id }: Pick<BatchFilm, 'id'>): Promise<void> {
    try {
      await this.#change((list) => list.filter((film) => film.id !== id));
    } finally {
      await rm(join(this.#folder, id), { recursive: true, force: true });
    }
  }

  /** Counts at once. What a full disk refuses is written with the next change. */
  #change(edit: (list: readonly BatchFilm[]) => BatchFilm[]): Promise<void> {
    this.#list = edit(this.#list);
    return this.#file.change(() => this.#list as BatchFilm[]);
  }
}
