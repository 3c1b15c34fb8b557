import { flag, optional, text, upload } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { TranscriptionAnswer } from '../transcripts.ts';

export const write = route('POST /transcribe', {
  summary: 'Write down what is said in a recording',
  guests: true,
  form: { audio: upload, mode: optional(text), refine: optional(text), diarize: optional(flag) },
  gives: gives<TranscriptionAnswer>(),
});
