import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { ifSound, readSound } from '#shared/utils/stored.ts';
import { partsOfDraft, readDraft, writeDraft } from '../storage/local-store.ts';
import type { DraftKey, PartKey } from '../storage/stored-keys.ts';

type RecordedKey = Extract<DraftKey, `recorded-${string}`>;

/** Whose recording it is, until they have got it. */
export interface RecordingPlace {
  /** With the voice that it is about, where that can be several: none gives way to another. */
  draft: RecordedKey | `${RecordedKey}/${string}`;
  /** What waits here is handed over only once somebody asks for it: it would take the place of something else. */
  onRequest?: true;
}

/** Of a voice's clip that is no saved voice yet. */
export const UNSAVED_CLIP: RecordingPlace = { draft: 'recorded-clip', onRequest: true };

/** The recorder hands out up to four slices a second. */
const SLICES = 4;
/** Recordings that somebody is making or finishing now: nobody else takes them up. */
const inHand = createStore<ReadonlySet<PartKey>>(() => new Set());
const hold = (own: PartKey) => inHand.setState((all) => new Set(all).add(own), true);
const release = (own: PartKey) => inHand.setState((all) => new Set([...all].filter((one) => one !== own)), true);

function piecesOf(own: PartKey): Blob[] {
  const pieces: Blob[] = [];
  for (let piece; (piece = readDraft(`${own}/${pieces.length}`)) instanceof Blob;) pieces.push(piece);
  return pieces;
}

const recording = v.object({ began: ifSound(v.number()) });
const beganAt = (own: PartKey) => readSound(recording, readDraft(own)).began;

/**
 * The last recording that was left here. Each has an id that no other window gives out: what is recorded there at the same
 * time doesn't take its place.
 */
const unfinishedAt = ({ draft }: RecordingPlace): PartKey | undefined =>
  partsOfDraft(draft)
    .filter((key) => beganAt(key) !== undefined && !inHand.getState().has(key))
    .toSorted((one, other) => beganAt(one)! - beganAt(other)!)
    .at(-1);

function unfinishedSeconds(place: RecordingPlace): number {
  const own = unfinishedAt(place);
  if (!own) return 0;
  const pieces = piecesOf(own);
  const last = pieces.at(-1);
  // Older versions kept no times.
  return last instanceof File ? Math.max(1, Math.round((last.lastModified - beganAt(own)!) / 1000)) : pieces.length;
}

/** How long the recording is that waits here; 0 when there is none. */
export const useUnfinishedSeconds = (place: RecordingPlace): number => useStore(inHand, () => unfinishedSeconds(place));

let requested: PartKey | undefined;
/** Whoever opens this place next gets what waits there. */
export const requestUnfinished = (place: RecordingPlace): void => void (requested = unfinishedAt(place));

/** It is safe elsewhere, or nobody wants it. */
export function forgetUnfinished(place: RecordingPlace): void {
  const own = unfinishedAt(place);
  if (!own) return;
  writeDraft(own, null);
  release(own);
}

/** Brings a recording to the disk while it is made, so that neither another page nor the end of the browser takes it. */
export function keepSound(place: RecordingPlace) {
  const newKey = (): PartKey => `${place.draft}/${crypto.randomUUID()}`;
  let own = newKey();
  let began = 0;
  let written = 0;
  let waiting: Blob[] = [];

  function write(): void {
    if (waiting.length > 0 && written === 0) writeDraft(own, { began });
    // A file knows when it was made, and so how long the recording was by then. What was cleared away stays away.
    if (waiting.length > 0 && readDraft(own))
      writeDraft(`${own}/${written++}`, new File(waiting, 'piece', { type: waiting[0]!.type }));
    waiting = [];
  }

  return {
    begin(): void {
      own = newKey();
      began = Date.now();
      hold(own);
      written = 0;
      waiting = [];
    },
    add(slice: Blob): void {
      waiting.push(slice);
      if (waiting.length >= SLICES) write();
    },
    /** Nothing more comes. */
    end: write,
    /** It waits for whoever comes back to its place. */
    leave(): void {
      release(own);
    },
    /** Whoever got it has yet to decide: it waits until they ask for it once more. */
    putBack(): void {
      requested = undefined;
      release(own);
    },
    isRequested: (): boolean => !place.onRequest || (requested !== undefined && unfinishedAt(place) === requested),
    takeUp(): Blob[] {
      const left = unfinishedAt(place);
      if (left) hold((own = left));
      return left ? piecesOf(left) : [];
    },
    forget(): void {
      writeDraft(own, null);
      release(own);
    },
  };
}
