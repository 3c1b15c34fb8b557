import type { Identity } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import type { SettingChange } from '../data-directory-setting.ts';
import type { Destination } from './destination.ts';

/** A move that is under way, as far as it has come. */
export type MoveState =
  /** The old folder holds the data, and the new one is being made. */
  | { phase: 'copying'; source: string; destination: Destination }
  /**
   * Both hold the data, and the backend is started in the new folder. The fingerprints are of either folder as it was
   * then: one that has changed since is not to be given up.
   */
  | {
      phase: 'trying';
      source: string;
      destination: Destination;
      setting: SettingChange;
      fingerprints: { source: string; copy: string };
    }
  /** The new folder holds the data. The old one goes, once nothing in it is needed. */
  | MovedAway;

export interface MovedAway {
  phase: 'moved';
  source: string;
  target: string;
  folder: Identity;
  /** The old folder's name while it is being removed: nothing can still arrive where nobody finds it any more. */
  old: string;
  /** The fingerprint of the old folder when it was copied. */
  copied: string;
  /** The old folder was found unchanged, and may be gone in part. */
  removing?: boolean;
}

/** On the disk, so that the next start can finish what a sudden end has cut short. */
export class MoveNote {
  readonly #file: JsonFile;

  constructor(path: string) {
    this.#file = hostFile(path);
  }

  read = () => this.#file.read() as MoveState | undefined;
  write = (state: MoveState) => this.#file.write(state);
  remove = () => this.#file.remove();
}
