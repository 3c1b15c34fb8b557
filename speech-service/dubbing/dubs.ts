import { existsSync } from 'node:fs';
import { mkdir, readdir, rm, stat, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolder } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { readJson } from '#node/files/read-json.ts';
import { removeDrafts, replaceWhole } from '#node/files/replace-whole.ts';
import { growing, ifSound, soundEntries, usually } from '#shared/utils/stored.ts';
import type { SpeechEvent, TranscriptionEvent } from '#shared/wire/dub-events.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { BegunJob, Job } from '../state/jobs.ts';
import { type StorageLimits, surplusOf } from '../state/surplus.ts';
import { phrase, say } from '../texts.ts';
import { type KeptTerm, keptTerm } from '../translation/glossary.ts';
import { SharedWork } from './shared-work.ts';

/** What is known of a film that is being dubbed. */
const dubFacts = growing({
  /** As the user's file is called, or the address it is fetched from. */
  name: usually(v.string(), ''),
  /** Its file, once it is there. */
  source: ifSound(v.string()),
  link: ifSound(growing({ address: v.string(), captions: v.boolean() })),
  /** The language that its user says is spoken in it. */
  language: ifSound(v.string()),
  seconds: ifSound(v.number()),
  /** How long its file says that it is, where it was cut off before that. */
  fullSeconds: ifSound(v.number()),
  hasPicture: ifSound(v.boolean()),
  /** Set once it is prepared: whether what sounds behind the speech could be kept apart from it. */
  hasBackground: ifSound(v.boolean()),
  /** Of its speech, in decibels. */
  loudness: ifSound(v.number()),
  /** Captions that came with a link. */
  captions: ifSound(growing({ file: v.string(), language: v.string() })),
  /** How many times speech was made for it. */
  generations: ifSound(v.number()),
  /** The languages it speaks. */
  tracks: ifSound(soundEntries(v.string())),
});
export type DubFacts = v.InferOutput<typeof dubFacts>;

/** Names of folders, so nothing but plain letters. */
const ID = /^[\w-]{1,80}$/;
const FACTS = 'dub.json';
/** Stands in the names of files that were made of others, between their kind and what they depend on. */
export const DERIVED = '~';
/** How those begin that hold the film's background, before their language. */
export const MIXES = { film: 'preview-', sound: 'sound-' };
/** The folder of its spoken lines. */
export const CLIPS = 'clips';

/** Something that was made for a film and can be made again, in a file beside it. */
export interface DubFile<T> {
  readonly name: string;
  readonly form: v.GenericSchema<unknown, T>;
}

/** One film, with all that is made for it, in a folder of its own. */
export class Dub {
  readonly id: string;
  readonly folder: string;
  readonly #facts: JsonFile<DubFacts>;
  #glossary: JsonFile<KeptTerm[]> | undefined;
  /** Work on it that can be cancelled. */
  readonly work = new Set<BegunJob>();
  /** Files that several callers may want at once. */
  readonly shared = new SharedWork();
  readonly #files = new Map<string, JsonFile>();
  /** What the site of a link asks for. It opens somebody's account, so it never lies beside the film. */
  cookies: string | undefined;
  /** The last reading of its words. */
  transcription: Job<TranscriptionEvent> | undefined;
  /** The last order of speech. */
  speaking: Job<SpeechEvent> | undefined;

  constructor(id: string, folder: string, facts: DubFacts) {
    this.id = id;
    this.folder = folder;
    this.#facts = new JsonFile(join(folder, FACTS), facts, dubFacts, { holds: phrase('the video of a dub') });
  }

  get facts(): DubFacts {
    return this.#facts.value;
  }

  note = (more: Partial<DubFacts>) => this.#facts.change((facts) => ({ ...facts, ...more }));

  /** Typed by people, so nothing makes it again. Read when it is first asked for: a bundle may still bring one. */
  get glossary(): JsonFile<KeptTerm[]> {
    return (this.#glossary ??= new JsonFile(this.pathOf('glossary.json'), [], soundEntries(keptTerm), {
      holds: phrase('the glossary of a dub'),
    }));
  }

  pathOf = (name: string) => join(this.folder, name);
  has = (name: string) => existsSync(this.pathOf(name));

  get source(): string {
    const { source } = this.facts;
    if (!source) throw new Refusal(409, say('This video is not here yet'));
    return this.pathOf(source);
  }

  /** Films and sounds for players and exports, which are made again when they are wanted. `kinds`: how their names begin. */
  async removeDerived(kinds: readonly string[] = ['']) {
    for (const name of await readdir(this.folder))
      if (name.includes(DERIVED) && kinds.some((kind) => name.startsWith(kind)))
        await rm(this.pathOf(name), { force: true });
  }

  /** A damaged one counts as none. */
  read<T>({ name, form }: DubFile<T>): T | undefined {
    return readJson(this.pathOf(name), form);
  }

  write = <T>({ name }: DubFile<T>, value: NoInfer<T>) =>
    replaceWhole(this.pathOf(name), (draft) => writeFile(draft, JSON.stringify(value)));

  /** For what is changed piece by piece: no change undoes another, and a damaged one is put aside. */
  file<T>({ name, form }: DubFile<T>): JsonFile<T> {
    const known = this.#files.get(name) as JsonFile<T> | undefined;
    const file = known ?? new JsonFile(this.pathOf(name), v.parse(form, undefined), form);
    this.#files.set(name, file as JsonFile);
    return file;
  }
}

/** An hour of film takes 700 MB before a word of it is spoken. */
const LIMITS = { bytes: 20 * 2 ** 30, days: 30 };

/** Films that were taken in. Those that nobody has saved go when they become too many. */
export class Dubs {
  readonly #folder: string;
  readonly #limits: StorageLimits;
  readonly #open = new Map<string, Dub>();

  constructor(dataDir: string, limits: StorageLimits = LIMITS) {
    this.#limits = limits;
    this.#folder = join(dataDir, 'dub_jobs');
  }

  /** `keep` brings the film into the folder. Without it none is left. */
  async create(id: string, facts: DubFacts, keep: (dub: Dub) => Promise<unknown>): Promise<Dub> {
    if (!ID.test(id)) throw new Refusal(422, say('The name of a dub has up to 80 letters, digits, “_” and “-”'));
    await makeFolder(this.#folder);
    const folder = join(this.#folder, id);
    await mkdir(folder).catch((error: NodeJS.ErrnoException) => {
      throw error.code === 'EEXIST' ? new Refusal(409, say('There is a dub of this name already')) : error;
    });
    try {
      const dub = new Dub(id, folder, facts);
      await keep(dub);
      await dub.note({});
      this.#open.set(id, dub);
      return dub;
    } catch (error) {
      await rm(folder, { recursive: true, force: true });
      throw error;
    }
  }

  find(id: string): Dub | undefined {
    const known = this.#open.get(id);
    if (known) return known;
    const folder = join(this.#folder, id);
    if (!ID.test(id) || !existsSync(join(folder, FACTS))) return undefined;
    for (const place of [folder, join(folder, CLIPS)]) if (existsSync(place)) removeDrafts(place);
    const now = new Date();
    void utimes(folder, now, now).catch(() => {});
    const dub = new Dub(id, folder, { name: id });
    this.#open.set(id, dub);
    return dub;
  }

  require(id: string | undefined): Dub {
    const dub = this.find(id ?? '');
    if (!dub) throw notFound(say('Dub not found'));
    return dub;
  }

  async remove({ id }: Pick<Dub, 'id'>): Promise<void> {
    this.#open.delete(id);
    await rm(join(this.#folder, id), { recursive: true, force: true });
  }

  /** Removes the longest unused films beyond what there is room for; `saved` names those of projects. */
  async tidy(saved: () => Promise<ReadonlySet<string>>): Promise<void> {
    const names = (await readdir(this.#folder)).filter((name) => ID.test(name));
    const films = await Promise.all(
      names.map(async (name) => ({ name, ...(await measure(join(this.#folder, name))) })),
    );
    // Reading all projects takes a while, and mostly there is room.
    if (surplusOf(films, this.#limits, new Set(this.#open.keys())).length === 0) return;
    const needed = await saved();
    for (const { name } of surplusOf(films, this.#limits, new Set([...needed, ...this.#open.keys()])))
      if (!this.#open.has(name)) await rm(join(this.#folder, name), { recursive: true, force: true });
  }
}

async function measure(folder: string) {
  const files = await readdir(folder, { recursive: true });
  const sizes = await Promise.all(
    files.map((name) =>
      stat(join(folder, name)).then(
        ({ size }) => size,
        () => 0,
      ),
    ),
  );
  return { size: sizes.reduce((sum, size) => sum + size, 0), used: (await stat(folder)).mtimeMs };
}
