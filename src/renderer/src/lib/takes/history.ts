import { useQuery } from '@tanstack/react-query';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { readStoredList } from '../api/stored-list.ts';
import { useBackendReachable } from '../backend/status.ts';
import { forgetNewVoice } from '../voices/new-voice-draft.ts';

const HISTORY_STALE_MS = 10_000;
const pathOf = (id: string) => `/history/${encodeURIComponent(id)}`;

export const HISTORY_PATH = '/history';

export const listHistory = (signal?: AbortSignal): Promise<HistoryTake[]> =>
  readStoredList(HISTORY_PATH, ['id', 'text'], signal);

/** What was entered to make a voice of a take is kept under the name of its sound. */
function forgetVoiceOf({ audio_path }: Pick<HistoryTake, 'audio_path'>): void {
  if (audio_path) forgetNewVoice(audio_path);
}

/** `takes`: those that are known here. */
export async function clearHistory(takes: readonly HistoryTake[]): Promise<void> {
  await apiFetch('/history', { method: 'DELETE' });
  takes.forEach(forgetVoiceOf);
}

export async function deleteHistoryItem(take: Pick<HistoryTake, 'id' | 'audio_path'>): Promise<void> {
  await apiFetch(pathOf(take.id), { method: 'DELETE' });
  forgetVoiceOf(take);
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
