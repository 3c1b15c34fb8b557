import { useQuery } from '@tanstack/react-query';
import type { BatchJob } from '#shared/wire/batch.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import { apiAddress, apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, usableEntries } from '../api/usable-answer.ts';
import { withoutEnding } from '../files/without-ending.ts';
import { useBackendReachable } from './status.ts';

export type BatchView = Parameters<typeof queryKeys.batchJobs>[0];

const STALE_MS = 1000;
/** Of the films of a view no more are listed. */
export const MOST_LISTED = 100;

/** The films of one view; without a time it reads them once. */
export const useBatchJobs = (view: BatchView, pollMs: (jobCount: number) => number | false) =>
  useQuery({
    queryKey: queryKeys.batchJobs(view),
    queryFn: async ({ signal }) =>
      usableEntries<BatchJob>(
        await apiJson(batchRoutes.list, { query: { status: view, limit: MOST_LISTED }, signal }).catch(notJson),
        'id',
        'status',
      ),
    enabled: useBackendReachable(),
    staleTime: STALE_MS,
    refetchInterval: ({ state }) => pollMs(state.data?.length ?? 0),
  });

/** The jobs that wait or run. */
export const useActiveBatchJobs = (pollMs: (jobCount: number) => number) => useBatchJobs('active', pollMs);

/** Those that are dubbed: they change only when the queue says so. */
export const useFinishedFilms = () => useBatchJobs('done', () => false);

/** A finished dub as a file: where it is, and what to call it. */
export const dubFile = ({ id, filename }: BatchJob, language: string) => ({
  url: apiAddress(batchRoutes.download, { path: { id, lang: language } }),
  name: `${withoutEnding(filename)}_${language}.mp4`,
});

export const deleteBatchJob = ({ id }: BatchJob) => apiJson(batchRoutes.remove, { path: { id } });

export const refreshBatchJobs = () => queryClient.invalidateQueries({ queryKey: queryKeys.batchJobLists });
