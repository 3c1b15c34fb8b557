import { hostFile } from '#main/files/host-file.ts';
import { within } from '#main/files/paths.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { soundList } from '#shared/utils/stored.ts';
import { keptDestination, removeCopy, type Destination } from './destination.ts';

/** What moves that failed have left on drives that could not be reached then. It goes when they are back. */
export class LeftoverCopies {
  readonly #file: JsonFile<Destination[] | undefined>;
  readonly #dataFolder: () => string;

  /** `dataFolder`: the one in use, of which nothing is removed. */
  constructor(path: string, dataFolder: () => string) {
    this.#file = hostFile(path, soundList(keptDestination));
    this.#dataFolder = dataFolder;
  }

  #read = () => this.#file.read() ?? [];

  add = (copy: Destination) => this.#file.write([...this.#read(), copy]);

  async clear(): Promise<void> {
    const away: Destination[] = [];
    const copies = this.#read();
    for (const copy of copies) {
      if (within(this.#dataFolder(), copy.target)) continue;
      const fate = await removeCopy(copy).catch(() => 'away');
      if (fate === 'away') away.push(copy);
    }
    if (away.length > 0) await this.#file.write(away);
    else if (copies.length > 0) await this.#file.remove();
  }
}
