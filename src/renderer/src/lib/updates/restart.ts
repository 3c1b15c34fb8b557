import { askToStop } from '../backend/stop-question.ts';
import { getBridge } from '../bridge.ts';
import { flushDocuments } from '../storage/open-documents.ts';

export async function restartIntoUpdate(): Promise<void> {
  flushDocuments();
  await getBridge()?.updates.install();
}

/** Every way to restart into an update leads through here: running work is never stopped unasked. */
export const requestUpdateRestart = (): Promise<void> =>
  askToStop('update', (mayStop) => (mayStop ? restartIntoUpdate() : undefined));
