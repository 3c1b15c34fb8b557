import { useEffect, useState, useSyncExternalStore } from 'react';
import { LiveDictation, type DictationResult, type DictationState } from '#page/lib/dictation/live/live-dictation.ts';
import { keepDictation } from '#page/lib/dictation/keep-dictation.ts';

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

/** Text while somebody speaks, for as long as the page is open. It goes to the history as it grows. */
export function useDictation(deviceId: string, onSaved: (id: number) => void): Dictation {
  const [session] = useState(() => new LiveDictation());
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  useEffect(() => () => session.cancel(), [session]);
  return {
    ...state,
    busy: ['starting', 'recording', 'transcribing'].includes(state.stage),
    start() {
      const keep = keepDictation();
      const save = (piece: DictationResult) => {
        const id = keep(piece);
        if (id !== undefined) onSaved(id);
      };
      void session.start(save, deviceId);
    },
    stop: () => void session.stop(),
    pause: () => session.pause(),
    retry: () => void session.retry(),
    cancel: () => session.cancel(),
    level: session.getLevel,
  };
}
