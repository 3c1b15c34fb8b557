/** On every answer of the speech backend, to tell it from one of something in between. */
export const BACKEND_MARKER = 'x-kestrane-backend';

/** On a list: how many damaged files were put aside, in whose place it began anew. */
export const SET_ASIDE_HEADER = 'x-ondrelle-set-aside';

/** On a cleaned recording: the name to give it, encoded as in an address. */
export const CLEAN_NAME_HEADER = 'x-clean-filename';

/** What is told of a take beside its sound. Older backends leave parts out. */
export const TAKE_HEADERS = {
  /** In the history. */
  id: 'x-audio-id',
  /** In the backend's store. */
  file: 'x-audio-path',
  seconds: 'x-audio-duration',
  secondsToMake: 'x-gen-time',
  seed: 'x-seed',
  /** Where it was computed, and why not elsewhere. */
  routing: 'x-kestrane-routing',
  routingReason: 'x-kestrane-routing-reason',
  /** Pieces of the text that became no sound. */
  droppedPieces: 'x-kestrane-dropped-chunks',
  droppedText: 'x-kestrane-dropped-text',
} as const;
