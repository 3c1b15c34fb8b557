import { flag, optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { transcribe as hear } from '../speech/reference.ts';
import { writeTranscript } from '../speech/transcript.ts';

export const transcribe = [
  formRoute(
    'POST /transcribe',
    'Write down what is said in a recording',
    { audio: upload, mode: optional(text), refine: optional(text), diarize: optional(flag) },
    ({ service, signal }, { audio: { path }, mode, diarize = false }) =>
      service.activity.during('transcribe', () =>
        // Of a voice's clip all words are wanted or none.
        mode === 'reference' ? hear(service, { path, signal }) : writeTranscript(service, { path, signal }, diarize),
      ),
  ),
];
