import { createStore } from 'zustand/vanilla';
import { findRunningWork } from './running-work.ts';
import { isBackendReachable } from './stage.ts';
import { getBackendStatusSnapshot } from './status.ts';

/** How somebody answers who is being asked whether running work may be stopped. */
export const stopQuestion = createStore<{ answer: ((mayStop: boolean) => void) | null }>(() => ({ answer: null }));

/** Before anything that ends the backend: whether nothing is cut off, or somebody agrees to it. */
export async function mayStopWork(): Promise<boolean> {
  if (!isBackendReachable(getBackendStatusSnapshot().stage)) return true;
  const { count, unknown } = await findRunningWork();
  if (count === 0 && !unknown) return true;
  stopQuestion.getState().answer?.(false);
  return await new Promise((answer) => stopQuestion.setState({ answer }));
}
