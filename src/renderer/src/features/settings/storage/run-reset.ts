import { ApiError } from '#page/lib/api/api-error.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { forgetSetupProgress } from '#page/lib/setup-progress.ts';
import { clearStored } from '#page/lib/storage/clear-stored.ts';
import * as foreignRoutes from '#shared/wire/foreign-routes.ts';
import type { ResetScope } from '#shared/wire/maintenance.ts';
import * as historyRoutes from '#shared/wire/routes/history.ts';
import { isDiskScope } from './reset-plan.ts';

const FIRST_START: readonly ResetScope[] = ['ui_prefs', 'settings', 'content'];

/** Gives the paths that are still there. Load the page anew afterwards: it still holds what has been removed. */
export async function runReset(selected: readonly ResetScope[]): Promise<string[]> {
  const disk = selected.filter(isDiskScope);
  // While the backend still runs. Its history also goes with the rest of the content.
  if (selected.includes('history') && !selected.includes('content')) {
    await Promise.all([historyRoutes.clear, foreignRoutes.clearDubs].map(clearHistory));
  }
  const report = disk.length > 0 ? await getBridge()!.maintenance.purgeReset(disk) : undefined;
  const beginsAnew = FIRST_START.every((scope) => selected.includes(scope));
  if (beginsAnew) forgetSetupProgress();
  for (const scope of selected) await clearStored(scope);
  // The settings are open to anyone: only outside them is somebody led through the first start.
  if (beginsAnew) history.replaceState(null, '', '#/');
  return report ? [...report.failed, ...report.refused] : [];
}

/** A backend that knows no such history has none to clear. */
async function clearHistory(row: typeof historyRoutes.clear | typeof foreignRoutes.clearDubs) {
  try {
    await apiFetch(row);
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 404)) throw error;
  }
}
