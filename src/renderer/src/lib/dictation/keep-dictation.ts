import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { addTranscription, extendTranscription } from './transcription-history.ts';

/** Puts a piece into the history, and gives the entry that it stands in. Fails when there is no room for it. */
export type Keeper = (piece: TranscriptionResult) => number | undefined;

/** One dictation is one entry, which grows: a long letter would otherwise push everything else out of the history. */
export function keepDictation(): Keeper {
  let id: number | undefined;
  return (piece) => {
    // Nothing begins with an empty line.
    if (id === undefined && !(piece.refined_text || piece.text)?.trim()) return undefined;
    id = (id === undefined ? addTranscription(piece) : extendTranscription(id, piece)).id;
    return id;
  };
}
