import { useEffect, useEffectEvent } from 'react';
import { useStatePer } from './use-state-per.ts';

const secondsUntil = (end: number) => Math.max(0, Math.ceil((end - Date.now()) / 1000));

/** The seconds left until `end`, a time in milliseconds: whoever begins to count later counts less. */
export function useCountdown(end: number): number {
  const [left, setLeft] = useStatePer(String(end), secondsUntil(end));
  const count = useEffectEvent((now: number) => setLeft(now));
  useEffect(() => {
    if (secondsUntil(end) === 0) return;
    const timer = setInterval(() => {
      const now = secondsUntil(end);
      count(now);
      if (now === 0) clearInterval(timer);
    }, 1000);
    return () => clearInterval(timer);
  }, [end]);
  return left;
}
