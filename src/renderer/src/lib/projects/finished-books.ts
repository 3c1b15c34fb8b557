import { useQuery } from '@tanstack/react-query';
import type { FinishedBooks } from '#shared/wire/narration.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

export const useFinishedBooks = () =>
  useQuery({
    queryKey: queryKeys.longformJobs,
    queryFn: async ({ signal }) => (await apiJson<FinishedBooks>('/longform/jobs', { signal })).jobs,
    enabled: useBackendReachable(),
  });

export async function deleteFinishedBook(id: string): Promise<void> {
  await apiFetch(`/longform/jobs/${encodeURIComponent(id)}`, { method: 'DELETE' });
}
