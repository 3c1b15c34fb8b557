/*
 * Loads the catalogue of language-model providers into the shared query cache, asking only while
 * the backend counts as reachable.
 */
import { useQuery } from '@tanstack/react-query';
import * as languageRoutes from '#shared/wire/routes/language-models.ts';
import { apiJson } from '../api/client.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

export const useLlmProviderCatalogue = () =>
  useQuery({
    queryKey: queryKeys.llmProviders,
    queryFn: ({ signal }) => apiJson(languageRoutes.providers, { signal }),
    enabled: useBackendReachable(),
  });
