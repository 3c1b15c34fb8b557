import type { RecordingHandle } from './use-recording.ts';

interface RecordingInputsProps {
  recording: RecordingHandle;
  disabled?: boolean;
}

/** Which microphone records, and with how many channels. */
export function RecordingInputs(_props: RecordingInputsProps) {
  return null;
}
