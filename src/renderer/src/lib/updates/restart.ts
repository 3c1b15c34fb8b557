import { createStore } from 'zustand/vanilla';
import { getBridge } from '../bridge.ts';
import { flushDocuments } from '../storage/open-documents.ts';
import { findRunningWork } from './running-work.ts';

/** Whether somebody is being asked about a restart, and how many tasks it would stop; 0 when nobody knows. */
export const restartQuestion = createStore(() => ({ open: false, count: 0 }));

export async function restartIntoUpdate(): Promise<void> {
  flushDocuments();
  await getBridge()?.updates.install();
}

/** Every way to restart into an update leads through here: running work is never stopped unasked. */
export async function requestUpdateRestart(): Promise<void> {
  const { count, unknown } = await findRunningWork();
  if (unknown || count > 0) restartQuestion.setState({ open: true, count });
  else await restartIntoUpdate();
}
