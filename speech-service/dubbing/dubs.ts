import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { mkdir, readdir, rm, stat, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { JsonFile, listOf, recordOf } from '#node/files/json-file.ts';
import { removeDrafts, replaceWhole } from '#node/files/replace-whole.ts';
import type { SpeechEvent, TranscriptionEvent } from '#shared/wire/dub-events.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { BegunJob, Job } from '../state/jobs.ts';
import { type StorageLimits, surplusOf } from '../state/surplus.ts';
import type { KeptTerm } from '../translation/glossary.ts';
import { SharedWork } from './shared-work.ts';

/** What is known of a film that is being dubbed. */
export interface DubFacts {
  /** As the user's file is called, or the address it is fetched from. */
  name: string;
  /** Its file, once it is there. */
  source?: string;
  link?: { address: string; captions: boolean };
  /** The language that its user says is spoken in it. */
  language?: string;
  seconds?: number;
  hasPicture?: boolean;
  /** Set once it is prepared: whether what sounds behind the speech could be kept apart from it. */
  hasBackground?: boolean;
  /** Of its speech, in decibels. */
  loudness?: number;
  /** Captions that came with a link. */
  captions?: { file: string; language: string };
  /** How many times speech was made for it. */
  generations?: number;
  /** The languages it speaks. */
  tracks?: string[];
}

/** Names of folders, so nothing but plain letters. */
const ID = /^[\w-]{1,80}$/;
const FACTS = 'dub.json';

const TERM = {
  id: ['string'],
  source: ['string'],
  target: ['string'],
  note: ['string'],
  auto: ['boolean', 'null'],
  target_lang: ['string', 'null'],
} as const;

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
  readonly #inTurn = createTurns();
  /** What the site of a link asks for. It opens somebody's account, so it never lies beside the film. */
  cookies: string | undefined;
  /** The last reading of its words. */
  transcription: Job<TranscriptionEvent> | undefined;
  /** The last order of speech. */
  speaking: Job<SpeechEvent> | undefined;

  constructor(id: string, folder: string, facts: DubFacts) {
    this.id = id;
    this.folder = folder;
    this.#facts = new JsonFile<DubFacts>(join(folder, FACTS), facts, recordOf(), { holds: 'the film of a dub' });
  }

  get facts(): DubFacts {
    return this.#facts.value;
  }

  note = (more: Partial<DubFacts>) => this.#facts.change((facts) => ({ ...facts, ...more }));

  /** Typed by people, so nothing makes it again. Read when it is first asked for: a bundle may still bring one. */
  get glossary(): JsonFile<KeptTerm[]> {
    return (this.#glossary ??= new JsonFile<KeptTerm[]>(this.pathOf('glossary.json'), [], listOf<KeptTerm>(TERM), {
      holds: 'the glossary of a dub',
    }));
  }

  pathOf = (name: string) => join(this.folder, name);
  has = (name: string) => existsSync(this.pathOf(name));

  get source(): string {
    const { source } = this.facts;
    if (!source) throw new Refusal(409, 'This film is not here yet');
    return this.pathOf(source);
  }

  /** Something that was made for it and can be made again, so that a damaged one counts as none. */
  read<T>(name: string): T | undefined {
    try {
      return JSON.parse(readFileSync(this.pathOf(name), 'utf8')) as T;
    } catch {
      return undefined;
    }
  }

  write = (name: string, value: unknown) =>
    replaceWhole(this.pathOf(name), (draft) => writeFile(draft, JSON.stringify(value)));

  /** For what is added to a file or taken out of it: changes follow one another, so that none undoes another. */
  change<T>(name: string, edit: (value: T | undefined) => T): Promise<void> {
    return this.#inTurn(async () => {
      const value = this.read<T>(name);
      const changed = edit(value);
      if (changed !== value) await this.write(name, changed);
    });
  }
}

/** An hour of film takes 700 MB before a word of it is spoken. */
const LIMITS = { bytes: 20 * 2 ** 30, days: 30 };

/** Films that were taken in. Those that nobody has saved go when they become too many. */
export class Dubs {
  readonly #folder: string;
  readonly #limits: StorageLimits;
  readonly #open = new Map<string, Dub>();
  /** Nobody has looked for it yet when it is `undefined`. */
  #current: Dub | null | undefined;
  /** Its name. A page that stays open doesn't tell it anew when the service has started again. */
  readonly #currentName: JsonFile<{ id?: string }>;

  constructor(dataDir: string, limits: StorageLimits = LIMITS) {
    this.#limits = limits;
    this.#folder = join(dataDir, 'dub_jobs');
    this.#currentName = new JsonFile(join(this.#folder, 'current.json'), {}, recordOf(), { holds: null });
  }

  /** The one that the person works on. */
  get current(): Dub | undefined {
    if (this.#current === undefined) this.#current = this.find(this.#currentName.value.id ?? '') ?? null;
    return this.#current ?? undefined;
  }
  set current(dub: Dub | undefined) {
    if (dub === this.#current) return;
    this.#current = dub ?? null;
    // On a full disk it is known until the service ends.
    void this.#currentName.change(() => (dub ? { id: dub.id } : {})).catch(() => {});
  }

  /** `keep` brings the film into the folder. Without it none is left. */
  async create(id: string, facts: DubFacts, keep: (dub: Dub) => Promise<unknown>): Promise<Dub> {
    if (!ID.test(id)) throw new Refusal(422, 'The name of a dub has up to 80 letters, digits, "_" and "-"');
    mkdirSync(this.#folder, { recursive: true });
    const folder = join(this.#folder, id);
    await mkdir(folder).catch((error: NodeJS.ErrnoException) => {
      throw error.code === 'EEXIST' ? new Refusal(409, 'There is a dub of this name already') : error;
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
    removeDrafts(folder);
    const now = new Date();
    void utimes(folder, now, now).catch(() => {});
    const dub = new Dub(id, folder, { name: id });
    this.#open.set(id, dub);
    return dub;
  }

  require(id: string | undefined): Dub {
    const dub = this.find(id ?? '');
    if (!dub) throw notFound('Dub');
    return dub;
  }

  async remove({ id }: Pick<Dub, 'id'>): Promise<void> {
    this.#open.delete(id);
    if (this.current?.id === id) this.current = undefined;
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
