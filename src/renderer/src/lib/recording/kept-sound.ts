import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import type { DraftKey } from '../storage/stored-keys.ts';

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
const inHand = createStore<ReadonlySet<unknown>>(() => new Set());
const hold = (own: object) => inHand.setState((all) => new Set(all).add(own), true);
const release = (own: unknown) => inHand.setState((all) => new Set([...all].filter((one) => one !== own)), true);

/** The pieces of a recording that was left here. */
function unfinishedPieces({ draft }: RecordingPlace): Blob[] {
  const kept = readDraft(draft);
  const pieces: Blob[] = [];
  if (!kept || inHand.getState().has(kept)) return pieces;
  for (let piece; (piece = readDraft(`${draft}/${pieces.length}`)) instanceof Blob;) pieces.push(piece);
  return pieces;
}

function unfinishedSeconds(place: RecordingPlace): number {
  const pieces = unfinishedPieces(place);
  const last = pieces.at(-1);
  const began = fieldsOf(readDraft(place.draft))['began'];
  // Older versions kept no times.
  if (!(last instanceof File) || typeof began !== 'number') return pieces.length;
  return Math.max(1, Math.round((last.lastModified - began) / 1000));
}

/** How long the recording is that waits here; 0 when there is none. */
export const useUnfinishedSeconds = (place: RecordingPlace): number => useStore(inHand, () => unfinishedSeconds(place));

let requested: unknown;
/** Whoever opens this place next gets what waits there. */
export const requestUnfinished = ({ draft }: RecordingPlace): void => void (requested = readDraft(draft));

/** It is safe elsewhere, or nobody wants it. */
export function forgetUnfinished(place: RecordingPlace): void {
  if (unfinishedPieces(place).length === 0) return;
  const kept = readDraft(place.draft);
  writeDraft(place.draft, null);
  release(kept);
}

/** Brings a recording to the disk while it is made, so that neither another page nor the end of the browser takes it. */
export function keepSound(place: RecordingPlace) {
  const { draft } = place;
  /** Tells it from a later one at the same place. */
  let own: object | undefined;
  let written = 0;
  let waiting: Blob[] = [];

  const isThere = () => own !== undefined && readDraft(draft) === own;

  function write(): void {
    // A file knows when it was made, and so how long the recording was by then.
    if (waiting.length > 0 && isThere())
      writeDraft(`${draft}/${written++}`, new File(waiting, 'piece', { type: waiting[0]!.type }));
    waiting = [];
  }

  return {
    begin(): void {
      own = { began: Date.now() };
      writeDraft(draft, null);
      writeDraft(draft, own);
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
    isRequested: (): boolean => !place.onRequest || (requested !== undefined && readDraft(draft) === requested),
    takeUp(): Blob[] {
      const pieces = unfinishedPieces(place);
      if (pieces.length > 0) hold((own = readDraft(draft) as object));
      return pieces;
    },
    forget(): void {
      if (isThere()) writeDraft(draft, null);
      release(own);
    },
  };
}
