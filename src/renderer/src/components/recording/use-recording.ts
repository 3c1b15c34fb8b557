import { useCallback, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { ChannelMode } from '#page/lib/recording/microphone.ts';
import { useLeaving } from '#page/lib/pages/use-leaving.ts';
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
  return useHandle(recording, onRecorded);
}

/** The same for as long as the page isn't left: it goes on while that waits out of sight for the speech backend. */
export function usePageRecording(onRecorded: Receiver, place: RecordingPlace): RecordingHandle {
  const [recording] = useState(() => createRecording(true, place));
  const close = useRef<() => void>(undefined);
  useEffect(() => void (close.current ??= recording.open()), [recording]);
  useLeaving(
    useCallback(() => {
      close.current?.();
      close.current = undefined;
    }, []),
  );
  return useHandle(recording, onRecorded);
}

function useHandle(recording: ReturnType<typeof createRecording>, onRecorded: Receiver): RecordingHandle {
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
