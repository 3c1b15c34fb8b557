import type { BatchJob } from '#shared/wire/batch.ts';
import type { CallRecord } from '#shared/wire/calls.ts';
import type { ModelDownload } from '#shared/wire/models.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { ApiError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { isLiveCall } from '../calls/call-phase.ts';
import { listCalls } from '../calls/calls-api.ts';
import { activeAppWorkCount } from './activities.ts';
import { getBackendStatusSnapshot } from './status.ts';
import { backendWorkNames, type WorkName } from './work-names.ts';
import { dubLocked } from '../dubbing/dub-lock.ts';
import { dubSession } from '../dubbing/dub-session.ts';
import type { DubPhase } from '../dubbing/session-fields.ts';
import { stepRunning } from '../dubbing/step-state.ts';
import { isActiveInstall } from '../models/install-view.ts';

/** What would be stopped with the backend or the application. */
export interface RunningWork {
  count: number;
  /** How many of them are films in the queue, which go on when the backend is back. */
  queued: number;
  /** The backend didn't tell: there may be more. */
  unknown: boolean;
  /** What of it other devices and programs have at work, where nobody here sees it. */
  elsewhere: readonly WorkName[];
}

export const NO_WORK: RunningWork = { count: 0, queued: 0, unknown: false, elsewhere: [] };

const ANSWER_MS = 5000;
/** No backend, or one without such work. */
const NOTHING_RUNS = new Set([0, 404, 405]);
/** While these steps are at work, the page's activities hold them already. */
const COUNTED_STEPS: ReadonlySet<DubPhase> = new Set(['transcribing', 'translating', 'generating']);

/** What the backend has told of its work; undefined or null where it hasn't. */
interface BackendLists {
  calls: readonly CallRecord[] | null | undefined;
  /** The films that wait or are dubbed. */
  queue: readonly BatchJob[] | null | undefined;
  downloads: readonly ModelDownload[] | null | undefined;
}

export type BackendWorkKind = 'call' | 'queue' | 'download';

/** How much of each kind would end with the backend. One on another computer outlasts this application. */
export function backendWork(
  { calls, queue, downloads }: BackendLists,
  remote: boolean,
): Record<BackendWorkKind, number> {
  // Something else may have answered in the backend's place.
  const count = <One>(list: readonly One[] | null | undefined, runs: (one: One) => boolean) =>
    !remote && Array.isArray(list) ? list.filter(runs).length : 0;
  return {
    call: count(calls, isLiveCall),
    queue: count(queue, () => true),
    download: count(downloads, isActiveInstall),
  };
}

/** Undefined where the backend doesn't tell, null where it has nothing to tell. */
async function ask<Answer>(
  request: (signal: AbortSignal) => Promise<Answer>,
  ms: number,
): Promise<Answer | null | undefined> {
  const signal = AbortSignal.timeout(ms);
  try {
    return await request(signal);
  } catch (error) {
    return !signal.aborted && error instanceof ApiError && NOTHING_RUNS.has(error.status) ? null : undefined;
  }
}

function countPageWork(): number {
  const { phase, batchProgress } = dubSession.getState();
  const installing = getBackendStatusSnapshot().stage === 'installing' ? 1 : 0;
  const activities = activeAppWorkCount() + installing;
  if (!dubLocked() && !batchProgress) return activities;
  return activities > 0 && stepRunning() && COUNTED_STEPS.has(phase) ? activities : activities + 1;
}

export async function findRunningWork(answerMs = ANSWER_MS): Promise<RunningWork> {
  const [installs, queue, calls, activity] = await Promise.all([
    ask((signal) => apiJson(modelRoutes.downloads, { signal }), answerMs),
    ask((signal) => apiJson(batchRoutes.list, { query: { status: 'active', limit: 1 }, signal }), answerMs),
    ask(listCalls, answerMs),
    ask((signal) => apiJson(systemRoutes.activity, { signal }), answerMs),
  ]);
  const { remote } = getBackendStatusSnapshot();
  const work = backendWork({ calls, queue, downloads: installs?.jobs }, remote);
  const known = countPageWork() + work.call + work.queue + work.download;
  // The backend names the work of this page as well, and doesn't tell whose is whose.
  const elsewhere = known > 0 || remote ? [] : backendWorkNames(activity?.busy ?? []);
  return {
    count: known + elsewhere.length,
    queued: work.queue,
    unknown: !remote && [installs, queue, calls, activity].some((answer) => answer === undefined),
    elsewhere: [...new Set(elsewhere)],
  };
}

const COUNT_EVERY_MS = 1000;

/** Work ends and begins while somebody thinks about stopping it. Returns what ends the counting. */
export function keepCounting(tell: (work: RunningWork) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;
  async function count() {
    const work = await findRunningWork();
    if (stopped) return;
    tell(work);
    timer = setTimeout(() => void count(), COUNT_EVERY_MS);
  }
  void count();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}
