import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { flag, optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { transcribe as hear } from '../studio/transcribe.ts';
import { refineWords } from '../studio/refine-words.ts';
import { writeTranscript } from '../studio/transcript.ts';

/** Nobody holds a key for a file. */
const FILE_PATIENCE_MS = 120_000;

export const transcribe = [
  formRoute(
    'POST /transcribe',
    { summary: 'Write down what is said in a recording', guests: true },
    { audio: upload, mode: optional(text), refine: optional(text), diarize: optional(flag) },
    ({ service, signal }, { audio: { path }, mode, refine, diarize = false }): Promise<TranscriptionAnswer> =>
      service.activity.during('transcribe', async () => {
        // Of a voice's clip all words are wanted or none.
        if (mode === 'reference') return hear(service, { path, signal });
        const transcript = await writeTranscript(service, { path, signal }, diarize);
        if (refine !== 'true' || !transcript.text) return transcript;
        return { ...transcript, ...(await refineWords(service, transcript.text, signal, FILE_PATIENCE_MS)) };
      }),
  ),
];
