import { useEffect, useState } from 'react';

/** Whole seconds that something has been running, counted on from `elapsedMs` until it stops. */
export function useRunningSeconds(running: boolean, elapsedMs = 0): number {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const since = Date.now() - elapsedMs;
    const count = () => setSeconds(Math.floor((Date.now() - since) / 1000));
    count();
    if (!running) return;
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  }, [running, elapsedMs]);
  return seconds;
}
