/*
 * Reads the finished books while the backend is reachable and deletes one by id; nothing here
 * refreshes the cached list after a deletion.
 */
import { useQuery } from '@tanstack/react-query';
import * as longformRoutes from '#shared/wire/routes/longform.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

export const useFinishedBooks = () =>
  useQuery({
    queryKey: queryKeys.longformJobs,
    // The cache holds the bare list, taken out of the answer's `jobs`.
    queryFn: async ({ signal }) => (await apiJson(longformRoutes.finished, { signal })).jobs,
    enabled: useBackendReachable(),
  });

export async function deleteFinishedBook(id: string): Promise<void> {
  await apiFetch(longformRoutes.forget, { path: { id } });
}
