import { join } from 'node:path';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';

const word = ifSound(v.pipe(v.string(), v.nonEmpty()));

/** What is remembered about updates from one run to the next. */
const updatePrefs = growing({
  channel: word,
  autoDownload: ifSound(v.boolean()),
  /** The user has put it off. */
  dismissedVersion: word,
  /** The last quit was to install it. */
  pendingVersion: word,
  /** Why it could not be installed. */
  pendingTrouble: word,
  /** It was installed and didn't start: it isn't tried again without the user's word. */
  failedVersion: word,
});
type UpdatePrefs = v.InferOutput<typeof updatePrefs>;

export class UpdatePrefsFile {
  readonly #file: JsonFile<UpdatePrefs | undefined>;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'updates.json'), updatePrefs);
  }

  read(): UpdatePrefs {
    try {
      return this.#file.read() ?? {};
    } catch {
      return {};
    }
  }

  /** What is undefined is forgotten. It is on the disk at once, since the application may be about to end. */
  save(changes: UpdatePrefs): void {
    try {
      this.#file.writeNow({ ...this.read(), ...changes });
    } catch (error) {
      console.warn('[updater] could not keep the settings of updates', error);
    }
  }
}
