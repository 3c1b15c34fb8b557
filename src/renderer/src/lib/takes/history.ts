/*
 * Fetches, clears, deletes and stars takes through the backend's history routes, and offers the
 * list as a React Query hook. Clearing and deleting also drop what was entered to make a voice of
 * the takes concerned, once the request is through. The writing functions don't touch the cached
 * list themselves.
 */
import { useQuery } from '@tanstack/react-query';
import * as historyRoutes from '#shared/wire/routes/history.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { readStoredList } from '../api/stored-list.ts';
import { useBackendReachable } from '../backend/status.ts';
import { forgetNewVoice } from '../voices/new-voice-draft.ts';

/**
 * Within ten seconds a newly mounted list is served from the cache without another request.
 */
const HISTORY_STALE_MS = 10_000;

export const listHistory = (signal?: AbortSignal): Promise<HistoryTake[]> =>
  readStoredList(historyRoutes.list, ['id', 'text'], signal);

/** What was entered to make a voice of a take is kept under the name of its sound. */
function forgetVoiceOf({ audio_path }: Pick<HistoryTake, 'audio_path'>): void {
  // A take without a sound has no name under which anything could be kept.
  if (audio_path) forgetNewVoice(audio_path);
}

/** `takes`: those that are known here. */
export async function clearHistory(takes: readonly HistoryTake[]): Promise<void> {
  // Awaited first: if the request is rejected, the function ends here and what was entered stays.
  await apiFetch(historyRoutes.clear);
  takes.forEach(forgetVoiceOf);
}

export async function deleteHistoryItem(take: Pick<HistoryTake, 'id' | 'audio_path'>): Promise<void> {
  await apiFetch(historyRoutes.remove, { path: { id: take.id } });
  forgetVoiceOf(take);
}

export const setHistoryStarred = (id: string, starred: boolean): Promise<unknown> =>
  apiJson(historyRoutes.star, { path: { id }, json: { starred } });

export function useHistory() {
  return useQuery({
    queryKey: queryKeys.history,
    // React Query aborts this signal when the query is cancelled, which reaches the request
    // itself.
    queryFn: ({ signal }) => listHistory(signal),
    staleTime: HISTORY_STALE_MS,
    enabled: useBackendReachable(),
  });
}
