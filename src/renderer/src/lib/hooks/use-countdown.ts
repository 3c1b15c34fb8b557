import { useEffect, useEffectEvent } from 'react';
import { useStatePer } from './use-state-per.ts';

/** The seconds left of a wait that is `seconds` long from now. */
export function useCountdown(seconds: number): number {
  const [left, setLeft] = useStatePer(String(seconds), seconds);
  const count = useEffectEvent((now: number) => setLeft(now));
  useEffect(() => {
    if (seconds <= 0) return;
    const deadline = Date.now() + seconds * 1000;
    const timer = setInterval(() => {
      const now = Math.max(0, Math.ceil((deadline - Date.now()) / 1000));
      count(now);
      if (now === 0) clearInterval(timer);
    }, 1000);
    return () => clearInterval(timer);
  }, [seconds]);
  return left;
}
