import type { AnalyticsEvent } from '#shared/utils/usage-event.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import * as reportRoutes from '#shared/wire/routes/usage-reports.ts';

const PENDING_LIMIT = 20;

let pending: AnalyticsEvent[] = [];
/** The backend itself has the yes: before that it would drop whatever comes. */
let agreed = false;

const canPost = () => agreed && isBackendReachable(getBackendStatusSnapshot().stage);

const post = (event: AnalyticsEvent) => apiFetch(reportRoutes.report, { json: event });

/** What the backend can't take yet waits for it. */
export async function sendAnalytics(event: AnalyticsEvent): Promise<void> {
  if (canPost()) {
    flushPendingAnalytics();
    await post(event);
  } else if (pending.length < PENDING_LIMIT) pending.push(event);
}

export function flushPendingAnalytics(): void {
  if (!canPost()) return;
  for (const event of pending.splice(0)) post(event).catch(() => {});
}

/** What the backend knows of the answer; after a no nothing waits any longer. */
export function followAgreement(answer: boolean | undefined): void {
  agreed = answer === true;
  if (answer === false) pending = [];
  flushPendingAnalytics();
}
