import { useEffect, useState, useSyncExternalStore } from 'react';
import { LiveDictation, type DictationState } from '#page/lib/dictation/live/live-dictation.ts';
import { addTranscription } from '#page/lib/dictation/transcription-history.ts';

export interface Dictation extends DictationState {
  busy: boolean;
  start: () => void;
  stop: () => void;
  pause: () => void;
  /** Listens once more to what didn't become words. */
  retry: () => void;
  /** Also puts away what the last one has left. */
  cancel: () => void;
  level: () => number;
}

/** Text while somebody speaks, for as long as the page is open. Each finished piece goes to the history. */
export function useDictation(deviceId: string, onSaved: (id: number) => void): Dictation {
  const [session] = useState(() => new LiveDictation());
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  useEffect(() => () => session.cancel(), [session]);
  return {
    ...state,
    busy: ['starting', 'recording', 'transcribing'].includes(state.stage),
    start: () => void session.start((result) => onSaved(addTranscription(result).id), deviceId),
    stop: () => void session.stop(),
    pause: () => session.pause(),
    retry: () => void session.retry(),
    cancel: () => session.cancel(),
    level: session.getLevel,
  };
}
