import { useQuery } from '@tanstack/react-query';
import type { TimeStamp } from '#shared/wire/time-stamp.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

/** What a book was made with, as the backend has noted it: any field may be missing. */
export interface RenderSummary {
  voices?: unknown;
  speeds?: unknown;
  engine?: unknown;
  language?: unknown;
  format?: unknown;
  lines?: unknown;
  words?: unknown;
  chapter_titles?: unknown;
  options?: unknown;
}

/** A story or an audiobook that was spoken to its end. */
export interface FinishedBook {
  job_id: string;
  title?: string | null;
  /** The file's name in the backend's store. */
  output: string;
  type: string;
  created_at?: TimeStamp | null;
  chapters?: number | null;
  duration_s?: number | null;
  /** Books from before these were recorded have none. */
  summary?: RenderSummary | null;
}

export const useFinishedBooks = () =>
  useQuery({
    queryKey: queryKeys.longformJobs,
    queryFn: async ({ signal }) => (await apiJson<{ jobs: FinishedBook[] }>('/longform/jobs', { signal })).jobs,
    enabled: useBackendReachable(),
  });

export async function deleteFinishedBook(id: string): Promise<void> {
  await apiFetch(`/longform/jobs/${encodeURIComponent(id)}`, { method: 'DELETE' });
}
