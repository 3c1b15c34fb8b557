import { rm } from 'node:fs/promises';
import { JsonFile } from '#main/files/json-file.ts';
import type { SettingChange } from '../data-directory-setting.ts';
import type { Destination } from './destination.ts';

/** A move that is under way, as far as it has come. */
export type MoveState =
  /** The old folder holds the data; the new one is being made or tried. */
  | { phase: 'moving'; source: string; destination: Destination; setting?: SettingChange }
  /** The new folder holds the data. The old one goes, unless it has changed since it was copied. */
  | { phase: 'moved'; source: string; old: string; copied: string }
  | { phase: 'removing'; old: string };

/** On the disk, so that the next start can finish what a sudden end has cut short. */
export class MoveNote {
  readonly #file: JsonFile;

  constructor(path: string) {
    this.#file = new JsonFile(path);
  }

  read = () => this.#file.read() as MoveState | undefined;
  write = (state: MoveState) => this.#file.write(state);
  remove = () => rm(this.#file.path, { force: true });
}
