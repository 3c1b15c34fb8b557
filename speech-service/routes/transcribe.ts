/*
 * Writes down what is said in a sound file and, if asked, has the words refined. The whole run
 * counts as one activity. Progress is looked up by name in halfHeard, and is null when nothing is
 * known.
 */
import * as routes from '#shared/wire/routes/transcribe.ts';
import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { serve } from '../http/serve.ts';
import { dictating } from '../engines/availability.ts';
import { wordsOfClip } from '../studio/clip-words.ts';
import { refineWords } from '../studio/refine-words.ts';
import { writeTranscript } from '../studio/transcript.ts';

/** Nobody holds a key for a file. */
const FILE_PATIENCE_MS = 120_000;

export const transcribe = serve(routes, {
  write: ({ service, signal }, { audio: { path }, mode, refine, diarize = false, name }) =>
    service.activity.during('transcribe', async (): Promise<TranscriptionAnswer> => {
      // A reference clip ends here, so refine and diarize have no effect on it.
      if (mode === 'reference') return wordsOfClip(service, { path, signal });
      const ears = mode === 'fast' ? dictating(service) : undefined;
      const transcript = await writeTranscript(service, { path, signal }, { speakers: diarize, ears, name });
      if (refine !== 'true' || !transcript.text) return transcript;
      // The two minutes begin only now, so the time spent on listening does not use them up.
      const limit = AbortSignal.timeout(FILE_PATIENCE_MS);
      return { ...transcript, ...(await refineWords(service, transcript.text, signal, limit)) };
    }),

  progress: ({ service, params }) => ({ percent: service.halfHeard.progressOf(params.name) ?? null }),
});
