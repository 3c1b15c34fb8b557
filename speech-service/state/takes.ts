import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolderNow } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { removeDrafts } from '#node/files/replace-whole.ts';
import { growing, soundEntries, usually, word } from '#shared/utils/stored.ts';
import { optional } from '#shared/wire/fields.ts';
import { surplusTakes } from '#shared/wire/history-cap.ts';
import { phrase } from '../texts.ts';
import { RemovedTakes } from './removed-takes.ts';

const take = growing({
  id: v.string(),
  text: v.string(),
  mode: word<'clone' | 'design' | 'convert' | 'effect'>(),
  language: v.string(),
  /** What was asked for, such as "Auto", where `language` is what it came to. */
  chosen_language: optional(v.string()),
  instruct: v.string(),
  profile_id: v.nullish(v.string(), null),
  seed: v.nullish(v.number(), null),
  created_at: v.number(),
  duration_seconds: v.number(),
  generation_time: usually(v.number(), 0),
  audio_path: v.string(),
  starred: v.boolean(),
  /** Another program had it made. */
  by_program: optional(v.boolean()),
  /** A step of a workflow had it made. */
  by_workflow: optional(v.boolean()),
  design_recipe: v.nullish(v.string(), null),
  voice: v.string(),
  /** Of a conversion: what the recording or film was called, and the film with its new sound. */
  source_name: optional(v.string()),
  video_path: optional(v.string()),
});
export type Take = v.InferOutput<typeof take>;

/** Every take, newest first, with its sound file in `outputs`. */
export class Takes {
  readonly folder: string;
  readonly removed: RemovedTakes;
  readonly #file: JsonFile<Take[]>;
  readonly #most: () => number;

  /** `most` tells how many takes are kept; with 0 all are. */
  constructor(dataDir: string, most: () => number) {
    this.#most = most;
    this.folder = join(dataDir, 'outputs');
    makeFolderNow(this.folder);
    removeDrafts(this.folder);
    this.#file = new JsonFile(join(this.folder, 'takes.json'), [], soundEntries(take), { holds: phrase('takes') });
    this.removed = new RemovedTakes(this.folder);
  }

  get setAside() {
    return this.#file.setAside;
  }

  get list(): readonly Take[] {
    return this.#file.value;
  }

  find = (id: string) => this.list.find((take) => take.id === id);

  /** Eight hexadecimal digits, as the application expects of a take it can convert and check. */
  newId(): string {
    const id = randomBytes(4).toString('hex');
    return existsSync(this.pathOf(`${id}.wav`)) ? this.newId() : id;
  }

  pathOf = (name: string) => join(this.folder, name);

  /** A take that cannot be remembered is no take: its sound goes as well. */
  async add(take: Take) {
    try {
      await this.#file.change((list) => [take, ...list]);
    } catch (error) {
      await this.removeFiles(take.id);
      throw error;
    }
    // What can't go now goes with the next take.
    await this.removeSurplus().catch(() => {});
  }

  async removeSurplus(): Promise<number> {
    const surplus = surplusTakes(this.list, this.#most());
    return surplus.length > 0 ? await this.remove(surplus.map(({ id }) => id)) : 0;
  }

  async star(id: string, starred: boolean) {
    await this.#file.change((list) => list.map((take) => (take.id === id ? { ...take, starred } : take)));
    return this.find(id);
  }

  /** Forgets first and removes the sound after, so that no entry is ever left without its file. */
  async remove(ids: readonly string[]) {
    const gone = this.list.filter(({ id }) => ids.includes(id));
    await this.#file.change((list) => list.filter(({ id }) => !ids.includes(id)));
    for (const { id } of gone) await this.removeFiles(id);
    // Last, when even a full disk has room for it: a removal never fails for the sake of a number.
    await this.removed.add(gone).catch(() => {});
    return gone.length;
  }

  /** A film that was given another voice lies beside its sound. */
  async removeFiles(id: string) {
    for (const ending of ['wav', 'mp3', 'mp4']) await rm(this.pathOf(`${id}.${ending}`), { force: true });
  }
}
