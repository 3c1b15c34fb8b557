/*
 * Reads, saves and removes client voices on the backend. Both writes wait for the shared query to
 * be invalidated, so their callers stay busy until the list is current.
 */
import { useQuery } from '@tanstack/react-query';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { ClientVoice } from '#shared/wire/client-voices.ts';
import * as clientRoutes from '#shared/wire/routes/client-voices.ts';

export const useClientVoices = () =>
  useQuery({
    queryKey: queryKeys.clientVoices,
    queryFn: ({ signal }) => apiJson(clientRoutes.list, { signal }),
    enabled: useBackendReachable(),
  });

const refresh = () => queryClient.invalidateQueries({ queryKey: queryKeys.clientVoices });

/** Takes the place of what was chosen for the same tool before. */
export async function saveClientVoice(choice: ClientVoice): Promise<void> {
  await apiFetch(clientRoutes.choose, { json: choice });
  await refresh();
}

/**
 * Refreshes even when the request fails, since the list may be out of date then; the error still
 * reaches the caller.
 */
export async function removeClientVoice(clientId: string): Promise<void> {
  try {
    await apiFetch(clientRoutes.remove, { path: { client: clientId } });
  } finally {
    await refresh();
  }
}
