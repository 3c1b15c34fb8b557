import { optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { transcribe as hear } from '../speech/reference.ts';

export const transcribe = [
  formRoute(
    'POST /transcribe',
    'Write down what is said in a recording',
    { audio: upload, mode: optional(text), refine: optional(text), diarize: optional(text) },
    ({ service, signal }, { audio: { path } }) =>
      service.activity.during('transcribe', () => hear(service, { path, signal })),
  ),
];
