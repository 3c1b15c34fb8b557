/*
 * Loads the personality presets through the query cache, so the components that call this hook
 * share one list and one request.
 */
import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { PersonalityPreset } from '#shared/wire/gallery.ts';
import * as personalityRoutes from '#shared/wire/routes/personalities.ts';

/**
 * Nothing is requested until the backend is reachable; once loaded, the list never goes stale by
 * age.
 */
export const usePersonalities = () =>
  useQuery({
    queryKey: queryKeys.personalities,
    queryFn: async ({ signal }) =>
      usableEntries<PersonalityPreset>(await apiJson(personalityRoutes.list, { signal }).catch(notJson), 'id', 'name'),
    staleTime: Infinity,
    enabled: useBackendReachable(),
  });
