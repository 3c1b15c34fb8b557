import { join } from 'node:path';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import type { RuntimeRegion } from '#shared/wire/backend.ts';

const REGIONS: readonly unknown[] = ['auto', 'global', 'china', 'russia', 'restricted'] satisfies RuntimeRegion[];

/** From where in the world an installation downloads, as the user has chosen. */
export class RegionStore {
  readonly #file: JsonFile;
  #region: RuntimeRegion;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'runtime-preferences.json'));
    this.#region = this.#load();
  }

  get region(): RuntimeRegion {
    return this.#region;
  }

  async choose(region: RuntimeRegion): Promise<void> {
    await this.#file.write({ region });
    this.#region = region;
  }

  #load(): RuntimeRegion {
    try {
      const saved = (this.#file.read() as { region?: unknown } | undefined)?.region;
      return REGIONS.includes(saved) ? (saved as RuntimeRegion) : 'auto';
    } catch {
      return 'auto';
    }
  }
}
