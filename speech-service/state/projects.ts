import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { removeDrafts, replaceWhole } from '#node/files/replace-whole.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { growing, ifSound, soundEntries, soundValues } from '#shared/utils/stored.ts';
import type { DubProject, keptState } from '#shared/wire/projects.ts';

export interface ProjectContent extends Required<Pick<DubProject, 'name' | 'video_path' | 'audio_path' | 'duration'>> {
  /** As the page sent it. */
  state: v.InferOutput<typeof keptState>;
}

const listed = growing({
  id: v.string(),
  name: v.string(),
  created_at: v.number(),
  updated_at: v.number(),
  /** Kept here, so that nobody has to read all the files for it. */
  voices: ifSound(soundValues(v.number())),
});
type Listed = v.InferOutput<typeof listed>;

function countVoices({ dubSegments: lines }: ProjectContent['state']): Record<string, number> {
  const voices: Record<string, number> = {};
  for (const line of Array.isArray(lines) ? lines : []) {
    const { profile_id: voice } = fieldsOf(line);
    if (typeof voice === 'string' && voice) voices[voice] = (voices[voice] ?? 0) + 1;
  }
  return voices;
}

/** Saved dubs. Each has a file of its own, since a film's lines in several languages are long. */
export class Projects {
  readonly #folder: string;
  readonly #file: JsonFile<Listed[]>;

  constructor(dataDir: string) {
    this.#folder = join(dataDir, 'dub_projects');
    if (existsSync(this.#folder)) removeDrafts(this.#folder);
    this.#file = new JsonFile(join(this.#folder, 'projects.json'), [], soundEntries(listed), { holds: 'saved dubs' });
  }

  get setAside() {
    return this.#file.setAside;
  }

  /** The last saved one first. */
  get list(): readonly Listed[] {
    return this.#file.value.toSorted((one, other) => other.updated_at - one.updated_at);
  }

  /** Those that a saved voice speaks in. */
  spokenBy = (voice: string) =>
    this.list.flatMap(({ id, name, voices = {} }) => {
      const lines = Object.hasOwn(voices, voice) ? voices[voice]! : 0;
      return lines > 0 ? [{ project_id: id, project_name: name, segment_count: lines }] : [];
    });

  find = (id: string) => this.#file.value.find((project) => project.id === id);

  #pathOf = (id: string) => join(this.#folder, `${id}.json`);

  read = async ({ id }: Listed) => JSON.parse(await readFile(this.#pathOf(id), 'utf8')) as ProjectContent;

  /** The films that they are made of. One that can't be read fails it, or its film would seem to be of no use. */
  async films(): Promise<Set<string>> {
    const films = new Set<string>();
    for (const project of this.#file.value) {
      const { dubJobId: film } = (await this.read(project)).state;
      if (typeof film === 'string') films.add(film);
    }
    return films;
  }

  async save(content: ProjectContent, { id, created_at }: Pick<Listed, 'id' | 'created_at'> = newProject()) {
    mkdirSync(this.#folder, { recursive: true });
    await replaceWhole(this.#pathOf(id), (draft) => writeFile(draft, JSON.stringify(content)));
    const voices = countVoices(content.state);
    const entry = { id, name: content.name, created_at, updated_at: Date.now() / 1000, voices };
    await this.#file.change((list) => [entry, ...list.filter((other) => other.id !== id)]);
    return entry;
  }

  async remove(id: string) {
    await this.#file.change((list) => list.filter((other) => other.id !== id));
    await rm(this.#pathOf(id), { force: true });
  }
}

const newProject = () => ({ id: randomUUID(), created_at: Date.now() / 1000 });
