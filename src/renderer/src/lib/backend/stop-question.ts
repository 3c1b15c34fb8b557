import { createStore } from 'zustand/vanilla';
import { findRunningWork, NO_WORK, type RunningWork } from './running-work.ts';
import { isBackendReachable } from './stage.ts';
import { getBackendStatusSnapshot } from './status.ts';

/** What somebody is asked, or was asked last: a dialog keeps its words while it goes. */
interface StopQuestion {
  open: boolean;
  /** What ends the work. */
  by: 'backend' | 'update';
  work: RunningWork;
  answer: (mayStop: boolean) => unknown;
}

export const stopQuestion = createStore<StopQuestion>(() => ({
  open: false,
  by: 'backend',
  work: NO_WORK,
  answer: () => {},
}));

/** Answers at once where nothing is cut off. Otherwise it is done as soon as somebody is being asked. */
export async function askToStop(by: StopQuestion['by'], answer: StopQuestion['answer']): Promise<void> {
  const work = await findRunningWork();
  if (work.count === 0 && !work.unknown) {
    await answer(true);
    return;
  }
  const { open, answer: answerLast } = stopQuestion.getState();
  if (open) answerLast(false);
  stopQuestion.setState({ open: true, by, work, answer });
}

/** Before anything that ends the backend: whether nothing is cut off, or somebody agrees to it. */
export const mayStopWork = async (): Promise<boolean> =>
  !isBackendReachable(getBackendStatusSnapshot().stage) ||
  (await new Promise((answer) => void askToStop('backend', answer)));
