import * as v from 'valibot';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import { partsOfDraft, readDraft, writeDraft } from '../../storage/local-store.ts';
import type { PartKey } from '../../storage/stored-keys.ts';

const PLACE = 'recorded-dictation';

const piece = v.object({ at: v.number(), file: v.file(), draft: v.optional(v.number()) });
type Piece = v.InferOutput<typeof piece>;

/** What of a dictation would be lost if its page ended now. It grows on the disk piece by piece. */
export class SoundAtRisk {
  readonly #own: PartKey = `${PLACE}/${crypto.randomUUID()}`;
  readonly #life: AbortSignal;
  readonly #pieces: (readonly ArrayBuffer[])[] = [];
  #isHeld = false;

  /** Until the end of its life no other window takes it for one that was cut off. */
  constructor(life: AbortSignal) {
    this.#life = life;
  }

  /** Only this is at risk now. `draft`: the history's entry with the words that show of it. */
  keep(sound: readonly ArrayBuffer[], draft?: number): void {
    let standing = 0;
    let safe = 0;
    for (const frames of this.#pieces) {
      if (frames.some((frame, at) => frame !== sound[safe + at])) break;
      standing++;
      safe += frames.length;
    }
    for (let at = standing; at < this.#pieces.length; at++) writeDraft(`${this.#own}/${at}`, null);
    this.#pieces.length = standing;
    const added = sound.slice(safe);
    if (added.length === 0) return;
    this.#hold();
    const file = new File(added, 'dictation.pcm');
    writeDraft(`${this.#own}/${standing}`, { at: standing, file, draft } satisfies Piece);
    this.#pieces.push(added);
  }

  #hold(): void {
    if (this.#isHeld) return;
    this.#isHeld = true;
    const over = new Promise<void>((resolve) => this.#life.addEventListener('abort', () => resolve()));
    void navigator.locks.request(this.#own, () => over);
  }
}

/** Dictations whose page has ended before them. Whoever has one in safety forgets it here. */
export async function cutOffDictations(): Promise<{ sound: File[]; draft: number | undefined; forget: () => void }[]> {
  const owners = new Set(partsOfDraft(PLACE).map((part) => part.slice(0, part.lastIndexOf('/')) as PartKey));
  if (owners.size === 0) return [];
  const { held = [] } = await navigator.locks.query();
  const cutOff = [...owners].filter((own) => !held.some(({ name }) => name === own));
  return cutOff.map((own) => {
    const stored = partsOfDraft(own).map((part) => readDraft(part));
    const pieces = readSound(soundEntries(piece), stored).toSorted((one, other) => one.at - other.at);
    return {
      sound: pieces.map(({ file }) => file),
      draft: pieces.findLast(({ draft }) => draft !== undefined)?.draft,
      forget: () => writeDraft(own, null),
    };
  });
}
