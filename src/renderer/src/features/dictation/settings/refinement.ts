import type { PlainKey } from '#page/i18n/index.ts';
import { useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { RefineStatus } from '#shared/wire/dictation.ts';
import * as refinementRoutes from '#shared/wire/routes/refinement.ts';

export const flags = ['auto', 'smart_cleanup', 'self_correction', 'preserve_technical'] as const;
type Switch = (typeof flags)[number] | 'spoken_punctuation';

/** What dictated text goes through before it is typed. */
export const useRefinement = () =>
  useBackendSetting(queryKeys.dictationRefinement, {
    read: (asked) => apiJson(refinementRoutes.read, asked),
    write: (json: Partial<Record<Switch, boolean>>) => apiJson(refinementRoutes.change, { json }),
  });

/** The text was typed all the same: this only explains why it wasn't cleaned up. */
export function refineFailureNoteKey(status: RefineStatus | null | undefined): PlainKey | undefined {
  if (status?.ok !== false) return undefined;
  return status.reason === 'timeout' ? 'dictation.refine_timeout_note' : 'dictation.refine_failed_note';
}
