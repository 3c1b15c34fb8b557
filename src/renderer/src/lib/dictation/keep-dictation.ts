import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import {
  addTranscription,
  extendTranscription,
  loadTranscriptions,
  type NewTranscript,
  settledPart,
  type TranscriptionEntry,
} from './transcription-history.ts';

/**
 * Puts a piece into the history, and gives the entry that it stands in. The next piece takes the place of one that is
 * "unsettled". Fails when there is no room for it.
 */
export type Keeper = (piece: TranscriptionResult, state?: 'unsettled') => number | undefined;

/**
 * One dictation is one entry, which grows: a long letter would otherwise push everything else out of the history. `draft`
 * is one whose unsettled words the next piece replaces.
 */
export function keepDictation(mark: Pick<NewTranscript, 'typed'> = {}, draft?: number): Keeper {
  const begun = loadTranscriptions().find(({ id }) => id === draft);
  /** Without what hasn't settled. */
  let entry: TranscriptionEntry | undefined = begun && settledPart(begun);
  return (piece, state) => {
    // Nothing begins with an empty line.
    if (!entry && !(piece.refined_text || piece.text)?.trim()) return undefined;
    const said = { ...piece, ...mark, ...(state && { [state]: true as const }) };
    const kept = entry ? extendTranscription(entry, said) : addTranscription(said);
    if (!state) entry = kept;
    else entry ??= settledPart(kept);
    return kept.id;
  };
}
