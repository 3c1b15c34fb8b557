import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, soundList } from '#shared/utils/stored.ts';

const record = growing({
  at: v.string(),
  /** So many texts in a row. */
  count: v.number(),
  way: v.string(),
  window: v.string(),
  reason: v.optional(v.string()),
});
type Delivery = Omit<v.InferOutput<typeof record>, 'at' | 'count'>;

const MAX_RECORDS = 10;

/**
 * Where the words of dictations went, and how. Whether a program has taken what was typed nobody can tell, so "it types
 * nothing there" is answered from here. These are no failures, and take no place among those. Never any words.
 */
export class DeliveryJournal {
  readonly path: string;
  readonly #file: JsonFile<v.InferOutput<typeof record>[] | undefined>;
  #records: v.InferOutput<typeof record>[] = [];

  constructor(path: string) {
    this.path = path;
    this.#file = hostFile(path, soundList(record));
    try {
      this.#records = this.#file.read() ?? [];
    } catch {
      // One that can't be read makes room for a new one.
    }
  }

  record({ way, window, reason }: Delivery): void {
    const last = this.#records.at(-1);
    const goesOn = last?.way === way && last.window === window && last.reason === reason;
    const count = goesOn ? last.count + 1 : 1;
    const earlier = goesOn ? this.#records.slice(0, -1) : this.#records;
    this.#records = [...earlier, { at: new Date().toISOString(), count, way, window, reason }].slice(-MAX_RECORDS);
    // The next one tries the file again.
    this.#file.write(this.#records).catch(() => {});
  }
}
