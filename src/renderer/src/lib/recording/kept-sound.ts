import { isRecord } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import type { DraftKey } from '../storage/stored-keys.ts';

/** Whose recording it is, until they have got it. */
export interface RecordingPlace {
  draft: Extract<DraftKey, `recorded-${string}`>;
  /** What it is about, where that can be several things. */
  subject?: string;
}

/** The recorder hands out four slices a second. */
const SLICES = 4;
/** Recordings that somebody is making or finishing now: nobody else takes them up. */
const inHand = new Set<string>();

/** Brings a recording to the disk while it is made, so that neither another page nor the end of the browser takes it. */
export function keepSound({ draft, subject = '' }: RecordingPlace) {
  let written = 0;
  let waiting: Blob[] = [];

  function write(): void {
    if (waiting.length === 0) return;
    writeDraft(`${draft}/${written++}`, new Blob(waiting, { type: waiting[0]!.type }));
    waiting = [];
  }

  return {
    begin(): void {
      inHand.add(draft);
      writeDraft(draft, null);
      writeDraft(draft, { subject });
      written = 0;
      waiting = [];
    },
    add(slice: Blob): void {
      waiting.push(slice);
      if (waiting.length >= SLICES) write();
    },
    /** It waits for whoever comes back to its place. */
    leave(): void {
      write();
      inHand.delete(draft);
    },
    /** The pieces of a recording that was left here. */
    takeUp(): Blob[] {
      const kept = readDraft(draft);
      if (inHand.has(draft) || !isRecord(kept) || kept['subject'] !== subject) return [];
      const pieces: Blob[] = [];
      for (let piece; (piece = readDraft(`${draft}/${pieces.length}`)) instanceof Blob;) pieces.push(piece);
      if (pieces.length > 0) inHand.add(draft);
      return pieces;
    },
    forget(): void {
      inHand.delete(draft);
      writeDraft(draft, null);
    },
  };
}
