import { existsSync, mkdirSync, readFileSync, statfsSync } from 'node:fs';
import { mkdir, open, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Conditions } from '../control/conditions.ts';
import { ABOUT, digestOfFile, filesOf, type Parcel } from '../hub/content.ts';
import { replaceWhole } from '../state/draft.ts';
import { DownloadFailure } from './fetch-files.ts';
import { MANIFEST, presenceIn } from './manifest.ts';

const GIB = 2 ** 30;
/** So much stays free beyond a download, in gigabytes: takes need room, too. */
export const HEADROOM_GB = 1;
/** Says that the folder has once been given what comes with the service. */
const PROVIDED = '.provided';

/** What lies on the disk: models in their folder, and the packages of engines beside the service's other data. */
export class Shelf {
  readonly #dataDir: string;
  readonly modelsDir: string;
  readonly #conditions: Conditions;

  constructor(dataDir: string, modelsDir: string, conditions: Conditions) {
    this.#dataDir = dataDir;
    this.modelsDir = modelsDir;
    this.#conditions = conditions;
    mkdirSync(modelsDir, { recursive: true });
  }

  folderOf = (id: string) => join(id.startsWith('engines/') ? this.#dataDir : this.modelsDir, id);

  reviewFolderOf = (id: string) => join(this.#dataDir, 'reviewed', id);

  presence = (id: string) => presenceIn(this.folderOf(id));
  has = (id: string) => this.presence(id).complete;

  /** What an installed model says about itself. */
  about(id: string): Record<string, unknown> {
    return readAbout(this.folderOf(id)) ?? {};
  }

  remove = (id: string) => rm(this.folderOf(id), { recursive: true, force: true });

  get freeGb(): number {
    if (this.#conditions.diskFreeGb !== undefined) return this.#conditions.diskFreeGb;
    const { bavail, bsize } = statfsSync(this.modelsDir);
    return (bavail * bsize) / GIB;
  }

  requireRoom(bytes: number) {
    const free = this.freeGb;
    if (bytes / GIB + HEADROOM_GB <= free) return;
    throw new DownloadFailure(
      `The download needs ${(bytes / GIB).toFixed(1)} GB and must leave ${HEADROOM_GB} GB free, but only ${free.toFixed(1)} GB are free.`,
      'DISK_SPACE_LOW',
    );
  }

  /** Puts what comes with the service into a new folder. What was removed from an older one stays away. */
  async provide(parcels: readonly Parcel[]) {
    const mark = join(this.modelsDir, PROVIDED);
    if (existsSync(mark)) return;
    for (const parcel of parcels) await this.#place(parcel);
    await writeFile(mark, '');
  }

  async #place(parcel: Parcel) {
    const folder = this.folderOf(parcel.id);
    await mkdir(folder, { recursive: true });
    const files = filesOf(parcel);
    for (const { path, size, read } of files) {
      const file = await open(join(folder, path), 'w');
      try {
        for (const piece of read(0, size)) await file.write(piece);
      } finally {
        await file.close();
      }
    }
    const listed = files.map(async (file) => ({
      path: file.path,
      size: file.size,
      sha256: await digestOfFile(parcel, file),
    }));
    const manifest = JSON.stringify({ files: await Promise.all(listed) });
    await replaceWhole(join(folder, MANIFEST), (draft) => writeFile(draft, manifest));
  }
}

export function readAbout(folder: string): Record<string, unknown> | undefined {
  try {
    const about: unknown = JSON.parse(readFileSync(join(folder, ABOUT), 'utf8'));
    return typeof about === 'object' && about !== null ? (about as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}
