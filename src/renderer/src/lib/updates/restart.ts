import { createStore } from 'zustand/vanilla';
import { findRunningWork } from '../backend/running-work.ts';
import { getBridge } from '../bridge.ts';
import { flushDocuments } from '../storage/open-documents.ts';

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
