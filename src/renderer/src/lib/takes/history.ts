import { useQuery } from '@tanstack/react-query';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { readStoredList } from '../api/stored-list.ts';
import { useBackendReachable } from '../backend/status.ts';

const HISTORY_STALE_MS = 10_000;
const pathOf = (id: string) => `/history/${encodeURIComponent(id)}`;

export const HISTORY_PATH = '/history';

export const listHistory = (signal?: AbortSignal): Promise<HistoryTake[]> =>
  readStoredList(HISTORY_PATH, ['id', 'text'], signal);

export async function clearHistory(): Promise<void> {
  await apiFetch('/history', { method: 'DELETE' });
}

export async function deleteHistoryItem(id: string): Promise<void> {
  await apiFetch(pathOf(id), { method: 'DELETE' });
}

export const setHistoryStarred = (id: string, starred: boolean): Promise<unknown> =>
  apiJson(`${pathOf(id)}/starred`, { method: 'PUT', body: JSON.stringify({ starred }) });

export function useHistory() {
  return useQuery({
    queryKey: queryKeys.history,
    queryFn: ({ signal }) => listHistory(signal),
    staleTime: HISTORY_STALE_MS,
    enabled: useBackendReachable(),
  });
}
