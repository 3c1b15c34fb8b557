import { useQuery } from '@tanstack/react-query';
import type { PlainKey } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { RefineStatus } from '#shared/wire/dictation.ts';
import * as refinementRoutes from '#shared/wire/routes/refinement.ts';

export const flags = ['auto', 'smart_cleanup', 'self_correction', 'preserve_technical'] as const;
type Switch = (typeof flags)[number] | 'spoken_punctuation';

/** What dictated text goes through before it is typed, and how to change one switch of it. */
export function useRefinement() {
  const query = useQuery({
    queryKey: queryKeys.dictationRefinement,
    queryFn: ({ signal }) => apiJson(refinementRoutes.read, { signal }),
    enabled: useBackendReachable(),
  });
  const { run, busy, failure } = useOneAction();
  const change = (name: Switch, value: boolean) =>
    void run(async () => {
      const changed = await apiJson(refinementRoutes.change, { json: { [name]: value } });
      queryClient.setQueryData(queryKeys.dictationRefinement, changed);
    });
  return { query, change, busy, failure };
}

/** The text was typed all the same: this only explains why it wasn't cleaned up. */
export function refineFailureNoteKey(status: RefineStatus | null | undefined): PlainKey | undefined {
  if (status?.ok !== false) return undefined;
  return status.reason === 'timeout' ? 'dictation.refine_timeout_note' : 'dictation.refine_failed_note';
}
