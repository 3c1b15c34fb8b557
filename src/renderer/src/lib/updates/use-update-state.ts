import { useEffect, useState } from 'react';
import type { UpdateState } from '#shared/wire/updates.ts';
import { getBridge } from '../bridge.ts';

const STEADY_MS = 1000;

/** Lets a running download through once a second or a percent, and every other state at once. */
export function steadily(show: (state: UpdateState) => void): (state: UpdateState) => void {
  let last: { progress: number; at: number } | undefined;
  return (state) => {
    const { status, progress } = state;
    const at = performance.now();
    if (status !== 'downloading') last = undefined;
    else if (last && Math.abs(progress - last.progress) < 1 && at - last.at < STEADY_MS) return;
    else last = { progress, at };
    show(state);
  };
}

interface Options {
  /** For a small place, in which figures must not flicker. */
  steady?: boolean;
  /** Makes what shows when the host can't tell. Must stay the same function. */
  unanswered?: (error: unknown) => UpdateState;
}

/** How the application's own update stands; undefined until the host has told. */
export function useUpdateState({ steady = false, unanswered }: Options = {}): UpdateState | undefined {
  const [state, setState] = useState<UpdateState>();
  useEffect(() => {
    const updates = getBridge()?.updates;
    if (!updates) return;
    // A push that overtakes the first answer is the newer one.
    const begin = (first: UpdateState | undefined) => setState((pushed) => pushed ?? first);
    updates.getState().then(begin, (error: unknown) => begin(unanswered?.(error)));
    return updates.onState(steady ? steadily(setState) : setState);
  }, [steady, unanswered]);
  return state;
}
