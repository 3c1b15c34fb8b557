import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { notFound, Refusal } from '../refusal.ts';
import { removeDrafts, replaceWhole } from '../state/draft.ts';
import type { Job } from '../state/jobs.ts';
import { JsonFile, recordOf } from '../state/json-file.ts';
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

/** One film, with all that is made for it, in a folder of its own. */
export class Dub {
  readonly id: string;
  readonly folder: string;
  readonly #facts: JsonFile<DubFacts>;
  /** Work on it that can be cancelled. */
  readonly work = new Set<Job>();
  /** Files that several callers may want at once. */
  readonly shared = new SharedWork();
  /** What the site of a link asks for. It opens somebody's account, so it never lies beside the film. */
  cookies: string | undefined;
  /** The last reading of its words. */
  transcription: Job | undefined;
  /** The last order of speech. */
  speaking: Job | undefined;

  constructor(id: string, folder: string, facts: DubFacts) {
    this.id = id;
    this.folder = folder;
    this.#facts = new JsonFile<DubFacts>(join(folder, FACTS), facts, recordOf());
  }

  get facts(): DubFacts {
    return this.#facts.value;
  }

  note = (more: Partial<DubFacts>) => this.#facts.change((facts) => ({ ...facts, ...more }));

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
}

/** Every film that was ever taken in, until the user resets what the service has stored. */
export class Dubs {
  readonly #folder: string;
  readonly #open = new Map<string, Dub>();

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'dub_jobs');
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
    const dub = new Dub(id, folder, { name: id });
    this.#open.set(id, dub);
    return dub;
  }

  require(id: string | undefined): Dub {
    const dub = this.find(id ?? '');
    if (!dub) throw notFound('Dub');
    return dub;
  }
}
