/*
 * Writes down a recording and tells how far that is. The two routes meet in a name that the caller
 * picks: it is sent with the recording, then asked for while the first request is still open.
 */
import { flag, optional, text, upload } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { TranscriptionAnswer } from '../transcripts.ts';

export const write = route('POST /transcribe', {
  summary: 'Write down what is said in a recording',
  guests: true,
  form: {
    audio: upload,
    mode: optional(text),
    refine: optional(text),
    diarize: optional(flag),
    /** By it one can ask how far the work is. */
    name: optional(text),
  },
  gives: gives<TranscriptionAnswer>(),
});

/**
 * The percentage can be null, so a page needs something to show without a number.
 */
export const progress = route('GET /transcribe/{name}', {
  summary: 'How far a recording is written down',
  guests: true,
  gives: gives<{ percent: number | null }>(),
});
