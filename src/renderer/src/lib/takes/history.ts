import { useQuery } from '@tanstack/react-query';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { readStoredList } from '../api/stored-list.ts';
import { useBackendReachable } from '../backend/status.ts';
import type { TimeStamp } from '../format/relative-time.ts';

/** One entry of the backend's history, newest first. Older entries lack some fields. */
export interface HistoryTake {
  id: string;
  text: string;
  /** "clone", "design", "convert" or another word; takes without one are clones. */
  mode?: string | null;
  /** Empty: the engine chose. */
  language?: string | null;
  /** How to speak; for older designed takes the voice's description. */
  instruct?: string | null;
  profile_id?: string | null;
  seed?: number | null;
  created_at?: TimeStamp;
  duration_seconds?: number | null;
  generation_time?: number | null;
  /** The file's name in the backend's store. */
  audio_path?: string | null;
  starred?: boolean | null;
  /** JSON, as designed. */
  design_recipe?: string | null;
  transcript?: string | null;
  /** Of a conversion: what the recording or film was called, and the film with its new sound, stored like the sound. */
  source_name?: string | null;
  video_path?: string | null;
}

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
