/*
 * Keeps the chosen download region in memory and in a JSON file in the user data folder. The file
 * is read once, on construction; later reads come from memory, and a missing or unreadable file
 * counts as auto.
 */
import { join } from 'node:path';
import type * as v from 'valibot';
import { runtimeRegion } from '#bridge/inputs.ts';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';
import type { RuntimeRegion } from '#shared/wire/backend.ts';

const preferences = growing({ region: runtimeRegion });

/** From where in the world an installation downloads, as the user has chosen. */
export class RegionStore {
  readonly #file: JsonFile<v.InferOutput<typeof preferences> | undefined>;
  #region: RuntimeRegion;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'runtime-preferences.json'), preferences);
    this.#region = this.#load();
  }

  get region(): RuntimeRegion {
    return this.#region;
  }

  async choose(region: RuntimeRegion): Promise<void> {
    await this.#file.write({ region });
    // Follows the write, so that after a failed one the old region stays in force.
    this.#region = region;
  }

  #load(): RuntimeRegion {
    try {
      return this.#file.read()?.region ?? 'auto';
    } catch {
      return 'auto';
    }
  }
}
