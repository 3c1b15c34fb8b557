import { createStore } from 'zustand/vanilla';
import { getBridge } from '../bridge.ts';
import { flushDocuments } from '../storage/open-documents.ts';
import { findRunningWork, type RunningWork } from './running-work.ts';

/** What a restart into an update would stop, while somebody is asked about it. */
export const restartQuestion = createStore<RunningWork | null>(() => null);

export async function restartIntoUpdate(): Promise<void> {
  flushDocuments();
  await getBridge()?.updates.install();
}

/** Every way to restart into an update leads through here: running work is never stopped unasked. */
export async function requestUpdateRestart(): Promise<void> {
  const work = await findRunningWork();
  if (work.unknown || work.count > 0) restartQuestion.setState(work, true);
  else await restartIntoUpdate();
}
