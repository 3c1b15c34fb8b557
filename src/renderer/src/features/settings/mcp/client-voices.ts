import { useQuery } from '@tanstack/react-query';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';

/** An outside tool with the voice that was chosen for it. */
export interface ClientVoice {
  client_id: string;
  label: string | null;
  /** None stands for the default voice. */
  profile_id: string | null;
}

const PATH = '/api/mcp/bindings';

export const useClientVoices = () =>
  useQuery({
    queryKey: queryKeys.clientVoices,
    queryFn: ({ signal }) => apiJson<ClientVoice[]>(PATH, { signal }),
    enabled: useBackendReachable(),
  });

const refresh = () => queryClient.invalidateQueries({ queryKey: queryKeys.clientVoices });

/** Takes the place of what was chosen for the same tool before. */
export async function saveClientVoice(choice: ClientVoice): Promise<void> {
  await apiFetch(PATH, { method: 'PUT', body: JSON.stringify(choice) });
  await refresh();
}

export async function removeClientVoice(clientId: string): Promise<void> {
  try {
    await apiFetch(`${PATH}/${encodeURIComponent(clientId)}`, { method: 'DELETE' });
  } finally {
    await refresh();
  }
}
