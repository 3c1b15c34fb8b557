import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';

/** A voice that the backend knows by heart: a starting point, or a demo with a clip and a script. */
export interface PersonalityPreset {
  id: string;
  name: string;
  description?: string;
  is_demo?: boolean;
  instruct?: string;
  /** A path of the backend. */
  preview_url?: string;
  script?: string;
  attrs?: Record<string, string>;
  language?: string;
}

export const usePersonalities = () =>
  useQuery({
    queryKey: queryKeys.personalities,
    queryFn: async ({ signal }) =>
      usableEntries<PersonalityPreset>(await apiJson('/personalities', { signal }).catch(notJson), 'id', 'name'),
    staleTime: Infinity,
    enabled: useBackendReachable(),
  });
