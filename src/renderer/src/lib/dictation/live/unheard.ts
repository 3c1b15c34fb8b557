import * as v from 'valibot';
import { keptFile, keptFiles } from '../../storage/kept-files.ts';
import { dropUnsettled } from '../transcription-history.ts';
import { cutOffDictations } from './sound-at-risk.ts';

const FRAME_BYTES = 640;
/** Without a pause the backend would take the sentence of one dictation for the end of another's. */
const PAUSE_FRAMES = 50;

/** `draft`: the history's entry in which the words stand that had shown of it. */
const kept = keptFiles('unheard-dictation', v.object({ ...keptFile.entries, draft: v.optional(v.number()) }));

/** Sound of one dictation, as the microphone gave it. */
export interface Left {
  id: string;
  file: File;
  draft?: number | undefined;
  /** The model has listened to it, and none of its words ever showed. */
  inVain?: boolean;
}

/**
 * Sound that is still to become words. It outlasts its dictation, until it has them or nobody wants them, and a restart
 * unless it is in vain.
 */
export class Unheard {
  #left: readonly Left[];

  constructor(left: readonly Left[] = []) {
    this.#left = left;
  }

  /** With what has waited since before a restart. */
  static sinceLastTime(): Unheard {
    return new Unheard(kept.getAll().toReversed());
  }

  /** Takes up what was being said when a page ended. */
  async addCutOff(): Promise<void> {
    for (const { sound, draft, forget } of await cutOffDictations()) {
      this.add(sound, { draft });
      forget();
    }
  }

  get isEmpty(): boolean {
    return this.#left.length === 0;
  }

  get draft(): number | undefined {
    return this.#left.find(({ draft }) => draft !== undefined)?.draft;
  }

  /** Keeps it on the disk, unless it is in vain. */
  add(sound: Iterable<ArrayBuffer | File>, about: Pick<Left, 'draft' | 'inVain'>): void {
    const file = new File([...sound], 'dictation.pcm');
    if (file.size === 0) return;
    const left = { id: crypto.randomUUID(), file, ...about };
    if (!about.inVain) kept.keep({ id: left.id, file, draft: about.draft });
    this.#left = [...this.#left, left];
  }

  /** Whoever takes it answers for it: it still waits on the disk. */
  take(): readonly Left[] {
    const taken = this.#left;
    this.#left = [];
    return taken;
  }

  /** `inVain`: no words have come of it. */
  putBack(taken: readonly Left[], inVain = false): void {
    const isVain = ({ draft }: Left) => inVain && draft === undefined;
    for (const left of taken) if (isVain(left)) kept.letGo(left);
    this.#left = [...taken.map((left) => (isVain(left) ? { ...left, inVain } : left)), ...this.#left];
  }

  drop(): void {
    for (const left of this.take()) kept.letGo(left);
  }

  /** Somebody speaks anew, as they are asked to where the model could make no words of it. */
  giveUpVain(): void {
    this.#left = this.#left.filter(({ inVain }) => !inVain);
  }
}

/** It has words now, in the place of those that had shown. Those of the entry `standing` have shown since. */
export function settle(taken: readonly Left[], standing?: number): void {
  for (const left of taken) {
    kept.letGo(left);
    if (left.draft !== undefined && left.draft !== standing) dropUnsettled(left.draft);
  }
}

/** All of it, as a microphone would give it. */
export async function soundOf(taken: readonly Left[]): Promise<ArrayBuffer[]> {
  const pause = () => Array.from({ length: PAUSE_FRAMES }, () => new ArrayBuffer(FRAME_BYTES));
  const sounds = await Promise.all(taken.map(async ({ file }) => framesOf(await file.arrayBuffer())));
  return sounds.flatMap((frames, at) => (at > 0 ? [...pause(), ...frames] : frames));
}

const framesOf = (sound: ArrayBuffer) =>
  Array.from({ length: Math.ceil(sound.byteLength / FRAME_BYTES) }, (_, at) =>
    sound.slice(at * FRAME_BYTES, (at + 1) * FRAME_BYTES),
  );
