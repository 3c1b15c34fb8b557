/*
 * Writes down an uploaded recording while the service counts as busy with it. A reference clip
 * takes the short way through hear; other recordings get a full transcript, with refined words if
 * asked for.
 */
import * as routes from '#shared/wire/routes/transcribe.ts';
import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { serve } from '../http/serve.ts';
import { transcribe as hear } from '../studio/transcribe.ts';
import { refineWords } from '../studio/refine-words.ts';
import { writeTranscript } from '../studio/transcript.ts';

/** Nobody holds a key for a file. */
const FILE_PATIENCE_MS = 120_000;

export const transcribe = serve(routes, {
  write: ({ service, signal }, { audio: { path }, mode, refine, diarize = false }) =>
    service.activity.during('transcribe', async (): Promise<TranscriptionAnswer> => {
      // Of a voice's clip all words are wanted or none.
      if (mode === 'reference') return hear(service, { path, signal });
      const transcript = await writeTranscript(service, { path, signal }, diarize);
      // Refine is compared as a string, so only "true" counts; without words there is nothing to
      // refine.
      if (refine !== 'true' || !transcript.text) return transcript;
      // Spread last, so what refineWords returns replaces fields of the same name.
      return { ...transcript, ...(await refineWords(service, transcript.text, signal, FILE_PATIENCE_MS)) };
    }),
});
