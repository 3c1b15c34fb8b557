import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolder } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { removeDrafts, replaceWhole } from '#node/files/replace-whole.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import {
  growing,
  ifSound,
  readSound,
  soundEntries,
  soundValues,
  sparse,
  usually,
  wholeOrNull,
} from '#shared/utils/stored.ts';
import { keptState } from '#shared/wire/projects.ts';
import { phrase } from '../texts.ts';

const projectContent = growing({
  name: usually(v.string(), ''),
  video_path: wholeOrNull(v.string()),
  audio_path: wholeOrNull(v.string()),
  duration: usually(v.number(), 0),
  /** As the page sent it. */
  state: usually(keptState, {}),
});
export type ProjectContent = v.InferOutput<typeof projectContent>;

const readContent = (text: string): ProjectContent => v.parse(projectContent, JSON.parse(text));

/** What of a project's state is read here. */
const ofFilm = sparse({ dubJobId: v.string(), segHashesByLang: soundValues(soundValues(v.string())) });
const spokenLines = soundEntries(v.object({ profile_id: v.pipe(v.string(), v.nonEmpty()) }));

const counts = v.custom<Record<string, number>>(
  (value) => isRecord(value) && Object.values(value).every((count) => typeof count === 'number'),
);

const listed = growing({
  id: v.string(),
  name: v.string(),
  created_at: v.number(),
  updated_at: v.number(),
  /** Kept here, so that nobody has to read all the files for it. Where it isn't, the file tells. */
  voices: ifSound(counts),
});
type Listed = v.InferOutput<typeof listed>;

function countVoices({ dubSegments: lines }: ProjectContent['state']): Record<string, number> {
  const voices: Record<string, number> = {};
  for (const { profile_id: voice } of readSound(spokenLines, lines)) voices[voice] = (voices[voice] ?? 0) + 1;
  return voices;
}

const LIST = 'projects.json';

/** Saved dubs. Each has a file of its own, since a film's lines in several languages are long. */
export class Projects {
  readonly #folder: string;
  readonly #file: JsonFile<Listed[]>;
  /** For changes of saved dubs: each finds its dub as the one before has left it. */
  readonly inTurn = createTurns();

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'dub_projects');
    if (existsSync(this.#folder)) removeDrafts(this.#folder);
    this.#file = new JsonFile(join(this.#folder, LIST), [], soundEntries(listed), { holds: phrase('saved dubs') });
  }

  get setAside() {
    return this.#file.setAside;
  }

  /** The last saved one first. */
  get list(): readonly Listed[] {
    return this.#file.value.toSorted((one, other) => other.updated_at - one.updated_at);
  }

  /** Those that a saved voice speaks in. */
  async spokenBy(voice: string) {
    const found = this.list.map(async ({ id, name, voices = this.#voicesIn(id) }) => {
      const known = await voices;
      const lines = Object.hasOwn(known, voice) ? known[voice]! : 0;
      return lines > 0 ? [{ project_id: id, project_name: name, segment_count: lines }] : [];
    });
    return (await Promise.all(found)).flat();
  }

  /** A file that can't be read is of no use to anybody, nor are its voices. */
  #voicesIn = (id: string): Promise<Record<string, number>> =>
    this.#content(id).then(
      ({ state }) => countVoices(state),
      () => ({}),
    );

  find = (id: string) => this.#file.value.find((project) => project.id === id);

  #pathOf = (id: string) => join(this.#folder, `${id}.json`);

  #text = (id: string) => readFile(this.#pathOf(id), 'utf8');

  #content = async (id: string) => readContent(await this.#text(id));

  read = async ({ id, name }: Listed): Promise<ProjectContent> => ({ ...(await this.#content(id)), name });

  /**
   * The films that they are made of, also of those that a damaged list has lost. One that can't be read fails it, or its
   * film would seem to be of no use.
   */
  async films(): Promise<Set<string>> {
    const films = new Set<string>();
    for (const id of await this.#ids()) {
      const { dubJobId: film } = readSound(ofFilm, (await this.#content(id)).state);
      if (film !== undefined) films.add(film);
    }
    return films;
  }

  /** What the spoken lines of a film are made from, in all the projects that it has. */
  async printsOf(film: string): Promise<Set<string>> {
    const prints = new Set<string>();
    for (const id of await this.#ids()) {
      const text = await this.#text(id);
      // Most are of other films, and taking them apart would take long.
      if (!text.includes(film)) continue;
      const { dubJobId, segHashesByLang: spoken = {} } = readSound(ofFilm, readContent(text).state);
      if (dubJobId !== film) continue;
      for (const print of Object.values(spoken).flatMap((lines) => Object.values(lines))) prints.add(print);
    }
    return prints;
  }

  async #ids() {
    const names = existsSync(this.#folder) ? await readdir(this.#folder) : [];
    return names.flatMap((name) => (name !== LIST && /^(.+)\.json$/.exec(name)?.[1]) || []);
  }

  async save(content: ProjectContent, { id, created_at }: Pick<Listed, 'id' | 'created_at'> = newProject()) {
    await makeFolder(this.#folder);
    await replaceWhole(this.#pathOf(id), (draft) => writeFile(draft, JSON.stringify(content)));
    const voices = countVoices(content.state);
    const entry: Listed = { id, name: content.name, created_at, updated_at: Date.now() / 1000, voices };
    await this.#file.change((list) => [entry, ...list.filter((other) => other.id !== id)]);
    return entry;
  }

  /** Its content stays as it is. */
  async rename(project: Listed, name: string): Promise<Listed> {
    const renamed = { ...project, name, updated_at: Date.now() / 1000 };
    await this.#file.change((list) => list.map((one) => (one.id === project.id ? renamed : one)));
    return renamed;
  }

  async remove(id: string) {
    await this.#file.change((list) => list.filter((other) => other.id !== id));
    await rm(this.#pathOf(id), { force: true });
  }
}

const newProject = () => ({ id: randomUUID(), created_at: Date.now() / 1000 });
