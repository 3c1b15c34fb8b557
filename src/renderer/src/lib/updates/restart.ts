import { createStore } from 'zustand/vanilla';
import { getBridge } from '../bridge.ts';
import { flushDocuments } from '../storage/open-documents.ts';
import { findRunningWork } from './running-work.ts';

const COUNT_EVERY_MS = 1000;

/** Whether somebody is being asked about a restart, and how many tasks it would stop. */
export const restartQuestion = createStore(() => ({ open: false, count: 0, unknown: false }));

export async function restartIntoUpdate(): Promise<void> {
  flushDocuments();
  await getBridge()?.updates.install();
}

/** Every way to restart into an update leads through here: running work is never stopped unasked. */
export async function requestUpdateRestart(): Promise<void> {
  const work = await findRunningWork();
  if (work.unknown || work.count > 0) restartQuestion.setState({ open: true, ...work });
  else await restartIntoUpdate();
}

/** Work ends and begins while somebody thinks about it. Returns what ends the counting. */
export function keepCounting(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;
  const schedule = () => (timer = setTimeout(() => void count(), COUNT_EVERY_MS));
  async function count() {
    const work = await findRunningWork();
    if (stopped) return;
    restartQuestion.setState(work);
    schedule();
  }
  schedule();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}
