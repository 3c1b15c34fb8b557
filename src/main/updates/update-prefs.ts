import { join } from 'node:path';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';

/** What is remembered about updates from one run to the next. */
export interface UpdatePrefs {
  channel?: string;
  autoDownload?: boolean;
  /** The user has put it off. */
  dismissedVersion?: string;
  /** The last quit was to install it. */
  pendingVersion?: string;
  /** Why it could not be installed. */
  pendingTrouble?: string;
  /** It was installed and didn't start: it isn't tried again without the user's word. */
  failedVersion?: string;
}

const TEXTS = ['channel', 'dismissedVersion', 'pendingVersion', 'pendingTrouble', 'failedVersion'] as const;

export class UpdatePrefsFile {
  readonly #file: JsonFile;

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'updates.json'));
  }

  read(): UpdatePrefs {
    let stored: Record<string, unknown>;
    try {
      stored = Object(this.#file.read()) as Record<string, unknown>;
    } catch {
      return {};
    }
    const { autoDownload } = stored;
    const texts = TEXTS.map((name) => [name, stored[name]] as const);
    return {
      ...(Object.fromEntries(texts.filter(([, value]) => value && typeof value === 'string')) as UpdatePrefs),
      ...(typeof autoDownload === 'boolean' && { autoDownload }),
    };
  }

  /** What is undefined is forgotten. It is on the disk at once, since the application may be about to end. */
  save(changes: { [Name in keyof UpdatePrefs]: UpdatePrefs[Name] | undefined }): void {
    try {
      this.#file.writeNow({ ...this.read(), ...changes });
    } catch (error) {
      console.warn('[updater] could not keep the settings of updates', error);
    }
  }
}
