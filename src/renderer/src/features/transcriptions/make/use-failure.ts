import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { useTranscriptionJob, type TranscriptionFailure } from '#page/lib/transcripts/transcription-job.ts';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';

/** What became of the last recording. That it needs a server is no failure any more once there is one: it can be tried. */
export function useFailure(): TranscriptionFailure | null {
  const { error } = useTranscriptionJob();
  const { data: engines } = useEngines();
  const hasServer = engineFamilyState(engines, 'asr')?.active === OUTSIDE_ASR_ENGINE;
  return error?.needsServer && hasServer ? null : error;
}
