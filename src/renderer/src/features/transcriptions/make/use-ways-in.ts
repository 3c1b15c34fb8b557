import type { RecordingHandle } from '#page/components/recording/use-recording.ts';
import { useTranscriptionReadiness, type Readiness } from '#page/lib/transcripts/readiness.ts';
import { useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { modeStore } from '../choices.ts';
import type { Dictation } from './use-dictation.ts';

export interface WaysIn {
  /** A file is being written down. */
  busy: boolean;
  /** The microphone is in use. */
  capturing: boolean;
  /** Of the model that the chosen mode needs. */
  readiness: Readiness;
  /** Also for a recording, which becomes a file first. */
  canUpload: boolean;
  canDictate: boolean;
}

/** How a transcript can begin now. One thing is written down at a time. */
export function useWaysIn(recording: RecordingHandle, dictation: Dictation): WaysIn {
  const mode = modeStore.use();
  const { running: busy } = useTranscriptionJob();
  const fast = useTranscriptionReadiness('fast');
  const accurate = useTranscriptionReadiness('accurate', mode === 'accurate');
  const readiness = mode === 'accurate' ? accurate : fast;
  const capturing = dictation.busy || recording.isStarting || recording.isRecording || recording.isCleaning;
  const free = !busy && !capturing;
  return { busy, capturing, readiness, canUpload: free && readiness.ready, canDictate: free && fast.ready };
}
