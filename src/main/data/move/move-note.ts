import * as v from 'valibot';
import { identity } from '#main/files/folder-identity.ts';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';
import { settingChange } from '../data-directory-setting.ts';
import { keptDestination } from './destination.ts';

const fingerprint = v.string();

const copying = growing({ phase: v.literal('copying'), source: v.string(), destination: keptDestination });

/**
 * Both hold the data, and the backend is started in the new folder. The fingerprints are of either folder as it was
 * then: one that has changed since is not to be given up.
 */
const trying = growing({
  phase: v.literal('trying'),
  source: v.string(),
  destination: keptDestination,
  setting: settingChange,
  fingerprints: growing({ source: fingerprint, copy: fingerprint }),
});

/** The new folder holds the data. The old one goes, once nothing in it is needed. */
const movedAway = growing({
  phase: v.literal('moved'),
  source: v.string(),
  target: v.string(),
  folder: identity,
  /** The old folder's name while it is being removed: nothing can still arrive where nobody finds it any more. */
  old: v.string(),
  /** The fingerprint of the old folder when it was copied. */
  copied: fingerprint,
  /** The old folder was found unchanged, and may be gone in part. */
  removing: v.optional(v.boolean()),
});
export type MovedAway = v.InferOutput<typeof movedAway>;

/** A move that is under way, as far as it has come. */
const moveState = v.variant('phase', [copying, trying, movedAway]);
type MoveState = v.InferOutput<typeof moveState>;

/** On the disk, so that the next start can finish what a sudden end has cut short. */
export class MoveNote {
  readonly #file: JsonFile<MoveState | undefined>;

  constructor(path: string) {
    this.#file = hostFile(path, moveState, { isVital: true });
  }

  read = () => this.#file.read();
  write = (state: MoveState) => this.#file.write(state);
  remove = () => this.#file.remove();
}
