import { existsSync, statfsSync } from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { makeFolder, makeFolderNow } from '#node/files/make-folder.ts';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { removeDrafts, replaceWhole } from '#node/files/replace-whole.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { sparse } from '#shared/utils/stored.ts';
import type { Conditions } from '../control/conditions.ts';
import { say, sayFigure } from '../texts.ts';
import { BUILT_IN, filesOf, type Model, MODELS } from './catalogue.ts';
import { DownloadFailure, folderFailure } from './download-failure.ts';
import { sha256Of } from './licences.ts';
import { ABOUT, MANIFEST, presenceIn } from './manifest.ts';

/** So much stays free beyond a download, in gigabytes: takes need room, too. */
export const HEADROOM_GB = 1;
/** Says that the folder has once been given what comes with the service. */
const PROVIDED = '.provided';
/** What this service speaks with. */
export const ARCHITECTURE = 'kestrane';

/** Files that were fetched for a review lie apart from the models in use. */
export const reviewed = (id: string) => `reviewed/${id}`;

/** What lies on the disk: models in their folder, and what is only reviewed beside the service's other data. */
export class Shelf {
  readonly #dataDir: string;
  readonly modelsDir: string;
  readonly #conditions: Conditions;

  constructor(dataDir: string, modelsDir: string, conditions: Conditions) {
    this.#dataDir = dataDir;
    this.modelsDir = modelsDir;
    this.#conditions = conditions;
    makeFolderNow(modelsDir);
  }

  #homeOf = (id: string) => (id.startsWith(reviewed('')) ? this.#dataDir : this.modelsDir);
  folderOf = (id: string) => join(this.#homeOf(id), id);

  presence = (model: Model) => presenceIn(this.folderOf(model.repo_id), filesOf(model));
  has = (model: Model) => this.presence(model).complete;

  /** How many of the downloaded models another folder doesn't have. */
  lackingIn(folder: string): number {
    const isThere = (model: Model) => presenceIn(join(folder, model.repo_id), filesOf(model)).complete;
    return MODELS.filter((model) => model !== BUILT_IN && this.has(model) && !isThere(model)).length;
  }

  async remove(id: string) {
    await rm(this.folderOf(id), { recursive: true, force: true }).catch(() => {
      throw folderFailure();
    });
  }

  /** Unknown while the models folder is away. */
  get freeGb(): number | undefined {
    return this.#freeIn(this.modelsDir);
  }

  #freeIn(folder: string): number | undefined {
    try {
      const { bavail, bsize } = statfsSync(folder);
      return this.#conditions.diskFreeGb ?? (bavail * bsize) / GIB;
    } catch {
      return undefined;
    }
  }

  /** The folder is never made anew for a download: its disk may only be unplugged. */
  requireRoom(bytes: number, id: string) {
    const free = this.#freeIn(this.#homeOf(id));
    if (free === undefined) throw folderFailure();
    if (bytes / GIB + HEADROOM_GB <= free) return;
    throw new DownloadFailure(
      say('The download needs {{needed}} GB and must leave {{spare}} GB free, but only {{free}} GB are free.', {
        needed: sayFigure(bytes / GIB),
        spare: HEADROOM_GB,
        free: sayFigure(free),
      }),
      'DISK_SPACE_LOW',
    );
  }

  /** Puts what comes with the service into a new folder. What was removed from an older one stays away. */
  async provide() {
    const mark = join(this.modelsDir, PROVIDED);
    if (existsSync(mark)) return;
    await this.restore();
    await writeFile(mark, '');
  }

  /** The program itself speaks: its model is no more than a folder that says so. */
  async restore() {
    const { repo_id, label: name } = BUILT_IN;
    const folder = this.folderOf(repo_id);
    await makeFolder(folder);
    const description = JSON.stringify({ id: repo_id, name, architecture: ARCHITECTURE });
    const files = [{ path: ABOUT, size: description.length, sha256: sha256Of(description) }];
    for (const [file, content] of [
      [ABOUT, description],
      [MANIFEST, JSON.stringify({ files })],
    ] as const)
      await replaceWhole(join(folder, file), (draft) => writeFile(draft, content));
  }

  /** What a sudden end left half written. */
  clearStrays(ids: readonly string[]) {
    for (const folder of ids.flatMap((id) => [id, reviewed(id)]).map(this.folderOf))
      try {
        removeDrafts(folder);
      } catch {
        // Most have no folder, and a disk that takes nothing gives nothing away either.
      }
  }
}

const finite = v.pipe(v.number(), v.finite());
/** What a model says about itself. */
const about = sparse({
  name: v.string(),
  architecture: v.string(),
  sound: sparse({ pitch: finite, pace: finite, brightness: finite }),
});

export const readAbout = (folder: string) => readJson(join(folder, ABOUT), about);
