import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { ChannelMode } from '#page/lib/recording/microphone.ts';
import { createRecording, type RecordingState } from '#page/lib/recording/recording.ts';

export interface RecordingHandle extends RecordingState {
  setSelectedInputId: (id: string) => void;
  setChannelMode: (mode: ChannelMode) => void;
  start: () => void;
  stop: () => void;
}

/** Records by microphone. `trackReference`: no take is made meanwhile, as the recording may become its voice. */
export function useRecording(onRecorded: (file: File) => void, trackReference = true): RecordingHandle {
  const [recording] = useState(() => createRecording(trackReference));
  const state = useStore(recording.store);
  useEffect(() => recording.open(), [recording]);
  useEffect(() => recording.deliverTo(onRecorded));
  return {
    ...state,
    setSelectedInputId: (selectedInputId) => recording.store.setState({ selectedInputId }),
    setChannelMode: (channelMode) => recording.store.setState({ channelMode }),
    start: () => void recording.start(),
    stop: () => recording.stop(),
  };
}
