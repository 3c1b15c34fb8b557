import { joinList } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { tr } from '#page/i18n/index.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import { announce } from '../announce.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { engineStateKeys, queryKeys } from '../api/query-keys.ts';
import { relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';
import { fetchModelCatalogue } from './catalogue.ts';
import { TERMINAL_MODEL_INSTALL_STATES, type ModelInstallJob } from './install-view.ts';

const INSTALL_POLL_MS = 2000;

const isRunning = ({ state }: ModelInstallJob) => !TERMINAL_MODEL_INSTALL_STATES.has(state);

export async function fetchInstallJobs(signal?: AbortSignal): Promise<ModelInstallJob[]> {
  const { jobs = [] } = await apiJson(modelRoutes.downloads, signal && { signal });
  const now = Date.now();
  return jobs.map((job) =>
    job.retry_after_seconds ? { ...job, retry_at: now + job.retry_after_seconds * 1000 } : job,
  );
}

const endedOnly = (jobs: ModelInstallJob[]) => jobs.filter((job) => !isRunning(job));

/**
 * All downloads of the backend: one list for every reader, read again while any of them runs. None runs while the backend
 * is away. Who has just asked for one and waits for it to appear sets `awaited`.
 */
export function useModelInstallJobs({ awaited = false } = {}) {
  const reachable = useBackendReachable();
  return useQuery({
    queryKey: queryKeys.modelInstallJobs,
    queryFn: ({ signal }) => fetchInstallJobs(signal),
    ...(!reachable && { select: endedOnly }),
    enabled: reachable,
    staleTime: INSTALL_POLL_MS,
    refetchInterval: ({ state }) =>
      awaited || state.data?.some(isRunning) ? relaxWhenBackendBusy(INSTALL_POLL_MS) : false,
  });
}

/** Done once none of these downloads runs any more, whatever page shows by then. */
export const installsEnded = (repoIds: readonly string[]) =>
  new Promise<void>((resolve) => {
    const check = () => {
      const jobs = queryClient.getQueryData<readonly ModelInstallJob[]>(queryKeys.modelInstallJobs) ?? [];
      if (jobs.some((job) => repoIds.includes(job.repo_id) && isRunning(job))) return;
      stop();
      resolve();
    };
    const stop = queryClient.getQueryCache().subscribe(check);
    check();
  });

/** Starts a download, or resumes a broken one. */
export const requestModelInstall = (repo_id: string) => apiJson(modelRoutes.install, { json: { repo_id } });
export const requestModelInstallCancel = (repo_id: string) => apiJson(modelRoutes.cancelInstall, { json: { repo_id } });

/** Everything that a new model can change. */
const MODEL_DEPENDENT_KEYS = [
  queryKeys.modelCatalogue,
  queryKeys.modelRecommendations,
  queryKeys.setupStatus,
  queryKeys.performanceProfile,
  ...engineStateKeys,
];

/** Reads out which of these downloads have brought their model: whoever started them does something else by then. */
async function announceInstalled(repoIds: readonly string[]): Promise<void> {
  const { models } = await queryClient.fetchQuery({
    queryKey: queryKeys.modelCatalogue,
    queryFn: ({ signal }) => fetchModelCatalogue(signal),
  });
  const names = models
    .filter(({ repo_id, installed, incomplete }) => repoIds.includes(repo_id) && installed && !incomplete)
    .map(({ label }) => label);
  if (names.length > 0) announce(`${joinList(names)}: ${tr('modelInstall.ready')}`);
}

/** Refreshes whatever depends on models when a download has ended, however it ended. */
export function useModelInstallCompletionRefresh(jobs: readonly ModelInstallJob[] | undefined): void {
  const running = useRef<readonly string[]>([]);
  // As one text, so that mere progress changes nothing.
  const signature = [...new Set(jobs?.filter(isRunning).map(({ repo_id }) => repo_id))].toSorted().join('\u0001');
  useEffect(() => {
    const now = signature ? signature.split('\u0001') : [];
    const ended = running.current.filter((repoId) => !now.includes(repoId));
    running.current = now;
    if (ended.length === 0) return;
    for (const queryKey of MODEL_DEPENDENT_KEYS) queryClient.invalidateQueries({ queryKey }).catch(() => undefined);
    // Without the list nobody can tell how it ended.
    announceInstalled(ended).catch(() => undefined);
  }, [signature]);
}

/** Mounted once at the root. */
export function ModelInstallSync() {
  useModelInstallCompletionRefresh(useModelInstallJobs().data);
  return null;
}
