import { useEffect, useRef, useState } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';

export interface Speaking {
  running: boolean;
  error: string | null;
  dismissError: () => void;
  /** Does nothing while something runs. Whoever stops it hears no more of it. */
  start: (work: (signal: AbortSignal) => Promise<void>) => void;
  stop: () => void;
}

/** One piece of work at a time that has the engine speak. The page is told, and leaving it stops the work. */
export function useSpeaking(onBusy?: (busy: boolean) => void): Speaking {
  const run = useRef<AbortController>(undefined);
  const [running, setRunning] = useState(false);
  const [error, setError] = useState<string | null>(null);
  useEffect(
    () => () => {
      run.current?.abort();
      run.current = undefined;
    },
    [],
  );

  async function follow(work: (signal: AbortSignal) => Promise<void>) {
    const own = (run.current = new AbortController());
    setRunning(true);
    setError(null);
    onBusy?.(true);
    try {
      await work(own.signal);
    } catch (failure) {
      if (!own.signal.aborted) setError(describeError(failure));
    } finally {
      if (run.current === own) {
        run.current = undefined;
        setRunning(false);
        onBusy?.(false);
      }
    }
  }
  return {
    running,
    error,
    dismissError: () => setError(null),
    start: (work) => void (run.current || follow(work)),
    stop: () => run.current?.abort(),
  };
}
