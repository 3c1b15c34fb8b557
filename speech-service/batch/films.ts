import { makeFolder } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound, soundEntries, soundValues, usually, word } from '#shared/utils/stored.ts';
import type { BatchJob, BatchProgress } from '#shared/wire/batch.ts';
import { rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Upload } from '../http/upload.ts';
import { notFound } from '../refusal.ts';
import type { BegunJob } from '../state/jobs.ts';
import { phrase, say } from '../texts.ts';

/** A film in the queue, with the dubs that are made of it. */
const batchFilm = growing({
  id: v.string(),
  filename: v.string(),
  status: word<BatchJob['status']>(),
  created_at: v.number(),
  started_at: ifSound(v.nullable(v.number())),
  finished_at: ifSound(v.nullable(v.number())),
  /** Codes of the languages to make. */
  langs: soundEntries(v.string()),
  /** The name of its file. */
  film: v.string(),
  /** As it was chosen: a saved voice, "preset:…", or none for the speakers' own. */
  voice: v.string(),
  preserve_bg: usually(v.boolean(), true),
  /** The finished dubs: a file for each language. */
  outputs: soundValues(v.string()),
  /** How often in a row the service broke down while it worked on this film. */
  breakdowns: ifSound(v.number()),
  /** Why it failed, and what another try needs. */
  error: ifSound(v.nullable(v.string())),
  code: ifSound(v.nullable(v.string())),
  docs_topic: ifSound(v.nullable(v.string())),
  setup_required: ifSound(
    v.nullable(
      v.union([
        growing({
          kind: v.literal('argos_packs'),
          source_lang: v.string(),
          target_langs: v.pipe(v.array(v.string()), v.readonly()),
        }),
        growing({ kind: v.literal('model_licence_required'), models: v.pipe(v.array(v.unknown()), v.readonly()) }),
      ]),
    ),
  ),
  unreachable_langs: ifSound(v.nullable(v.array(v.string()))),
});
export type BatchFilm = v.InferOutput<typeof batchFilm>;

export const isActive = ({ status }: BatchFilm) => status === 'queued' || status === 'running';

export const missingLanguages = ({ langs, outputs }: BatchFilm) =>
  langs.filter((code) => !Object.hasOwn(outputs, code));

type Edit = (list: BatchFilm[]) => BatchFilm[];
const edited = (list: BatchFilm[], edits: readonly Edit[]) => edits.reduce((before, edit) => edit(before), list);

/** The films that were given to the queue, in the order in which they are dubbed. */
export class BatchFilms {
  readonly #folder: string;
  readonly #file: JsonFile<BatchFilm[]>;
  /** Changes that a full disk has refused wait for the next one. */
  #unwritten: readonly Edit[] = [];
  /** What is at work now. It may have been cancelled already and still be ending. */
  current: { id: string; job: BegunJob; progress?: BatchProgress } | undefined;

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'batch');
    this.#file = new JsonFile(join(this.#folder, 'films.json'), [], soundEntries(batchFilm), {
      holds: phrase('videos in the dubbing queue'),
    });
  }

  get list(): readonly BatchFilm[] {
    return edited(this.#file.value, this.#unwritten);
  }

  find = (id: string) => this.list.find((film) => film.id === id);

  require(id: string | undefined): BatchFilm {
    const film = this.find(id ?? '');
    if (!film) throw notFound(say('Dub not found'));
    return film;
  }

  pathOf = ({ id }: Pick<BatchFilm, 'id'>, name: string) => join(this.#folder, id, name);

  /** Takes the file of a film out of the call that brought it. */
  async add(video: Upload, film: Omit<BatchFilm, 'film' | 'filename'>): Promise<void> {
    const ending = extname(video.name).toLowerCase();
    const name = `film${/^\.\w{1,5}$/.test(ending) ? ending : ''}`;
    await makeFolder(join(this.#folder, film.id));
    try {
      await video.keepAs(this.pathOf(film, name));
      await this.#change((list) => [
        ...list.filter(({ id }) => id !== film.id),
        { ...film, filename: video.name, film: name },
      ]);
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

  /** Counts at once. */
  async #change(edit: Edit): Promise<void> {
    this.#unwritten = [...this.#unwritten, edit];
    let written: readonly Edit[] = [];
    await this.#file.change((list) => edited(list, (written = this.#unwritten)));
    this.#unwritten = this.#unwritten.filter((one) => !written.includes(one));
  }
}
