import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { soundEntries } from '#shared/utils/stored.ts';

/** The provider's names for the calls that were ordered here and aren't over. */
export class OrderedCalls {
  /** The last run of the service was gone before it could end them, and their phones may still be ringing. */
  readonly left: readonly string[];
  readonly #file: JsonFile<string[]>;

  constructor(dataDir: string) {
    this.#file = new JsonFile(join(dataDir, 'calls', 'ordered.json'), [], soundEntries(v.string()), {
      holds: null,
      mode: 0o600,
    });
    this.left = this.#file.value;
  }

  begin = (sid: string) => this.#file.change((before) => [...before, sid]);

  end = (sid: string) => this.#file.change((before) => before.filter((other) => other !== sid));

  /** Settles once all that was told until now is on the disk. */
  written = () => this.#file.change((list) => list);
}
