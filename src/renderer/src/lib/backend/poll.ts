/*
 * Chooses the wait between status polls: short while there is something to follow, long when idle,
 * and stretched while the backend is busy.
 */
import type { BackendStage } from '#shared/wire/backend.ts';
import { isBackendBusy } from './stage.ts';
import { getBackendStatusSnapshot } from './status.ts';

const ACTIVE_STATUS_POLL_MS = 1000;
export const IDLE_STATUS_POLL_MS = 30_000;
/** Faster polls would only queue behind the long job and arrive together when it ends. */
const BUSY_BACKEND_POLL_MS = 5000;

export function relaxWhenBackendBusy(ms: number, stage: BackendStage = getBackendStatusSnapshot().stage): number {
  // Only ever lengthens the wait: for a busy backend 1000 becomes 5000, while 30,000 stays.
  return isBackendBusy(stage) ? Math.max(ms, BUSY_BACKEND_POLL_MS) : ms;
}

const pollWhile = (active: boolean): number =>
  relaxWhenBackendBusy(active ? ACTIVE_STATUS_POLL_MS : IDLE_STATUS_POLL_MS);

/**
 * A model that is loading counts as active even with no activities.
 */
export const modelStatusPollMs = (activityCount: number, status?: string): number =>
  pollWhile(activityCount > 0 || status === 'loading');
export const batchStatusPollMs = (jobCount: number): number => pollWhile(jobCount > 0);
export const loadedModelsPollMs = (active: boolean): number => pollWhile(active);
