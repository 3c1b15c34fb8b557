import { useStore } from 'zustand';
import { formatDuration } from '#page/lib/format/seconds.ts';
import { speechRecording } from '#page/lib/transcripts/speech-recording.ts';

export const useSpeechIsRecorded = (): boolean => useStore(speechRecording.store, ({ isRecording }) => isRecording);

/** By itself, so that only this is drawn with each second. Nothing reads it out: the microphone would hear it. */
export function RecordingTime() {
  const time = useStore(speechRecording.store, ({ seconds }) => formatDuration(seconds));
  return (
    <span aria-hidden className="tabular-nums">
      {time}
    </span>
  );
}
