import { flag, optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { transcribe as hear, transcribeSpeakers } from '../speech/reference.ts';

export const transcribe = [
  formRoute(
    'POST /transcribe',
    'Write down what is said in a recording',
    { audio: upload, mode: optional(text), refine: optional(text), diarize: optional(flag) },
    ({ service, signal }, { audio: { path }, diarize }) =>
      service.activity.during('transcribe', () => (diarize ? transcribeSpeakers : hear)(service, { path, signal })),
  ),
];
