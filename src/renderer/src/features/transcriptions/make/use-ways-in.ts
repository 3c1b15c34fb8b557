import type { RecordingHandle } from '#page/components/recording/use-recording.ts';
import { useTranscriptionReadiness, type Readiness } from '#page/lib/transcripts/readiness.ts';
import { useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { modeStore } from '../choices.ts';

export interface WaysIn {
  /** A file is being written down. */
  busy: boolean;
  /** The microphone is in use. */
  capturing: boolean;
  /** Of the model that the chosen mode needs. */
  readiness: Readiness;
  canUpload: boolean;
  canRecord: boolean;
  record: () => void;
}

/** How a transcript can begin now. */
export function useWaysIn(recording: RecordingHandle): WaysIn {
  const mode = modeStore.use();
  const { running: busy } = useTranscriptionJob();
  const fast = useTranscriptionReadiness('fast');
  const accurate = useTranscriptionReadiness('accurate', mode === 'accurate');
  const readiness = mode === 'accurate' ? accurate : fast;
  const capturing = recording.isStarting || recording.isRecording || recording.isCleaning;
  const free = !busy && !capturing && readiness.ready;
  return { busy, capturing, readiness, canUpload: free, canRecord: free, record: recording.start };
}
