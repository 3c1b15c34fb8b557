import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { ChannelMode } from '#page/lib/recording/microphone.ts';
import type { RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import { createRecording, type Receiver, type RecordingState } from '#page/lib/recording/recording.ts';

export interface RecordingHandle extends RecordingState {
  setSelectedInputId: (id: string) => void;
  setChannelMode: (mode: ChannelMode) => void;
  /** Goes on with what waits at its place, or begins. */
  start: () => void;
  stop: () => void;
}

/**
 * Records by microphone. `trackReference`: no take is made meanwhile, as the recording may become its voice. One that was
 * cut off waits at its `place`.
 */
export function useRecording(onRecorded: Receiver, trackReference: boolean, place: RecordingPlace): RecordingHandle {
  const [recording] = useState(() => createRecording(trackReference, place));
  useEffect(() => recording.open(), [recording]);
  return useRecordingHandle(recording, onRecorded);
}

/** For a recording that somebody else opens. */
export function useRecordingHandle(
  recording: ReturnType<typeof createRecording>,
  onRecorded: Receiver,
): RecordingHandle {
  const state = useStore(recording.store);
  useEffect(() => recording.deliverTo(onRecorded));
  return {
    ...state,
    setSelectedInputId: (selectedInputId) => recording.store.setState({ selectedInputId }),
    setChannelMode: (channelMode) => recording.store.setState({ channelMode }),
    start: () => void recording.start(),
    stop: () => recording.stop(),
  };
}
