/** On every answer of the speech backend, to tell it from one of something in between. */
export const BACKEND_MARKER = 'x-kestrane-backend';

/** On a list: how many damaged files were put aside, in whose place it began anew. */
export const SET_ASIDE_HEADER = 'x-ondrelle-set-aside';
