import { useQuery } from '@tanstack/react-query';
import type { LlmProviderCatalogue } from '#shared/wire/language-models.ts';
import { apiJson } from '../api/client.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

export const useLlmProviderCatalogue = () =>
  useQuery({
    queryKey: queryKeys.llmProviders,
    queryFn: ({ signal }) => apiJson<LlmProviderCatalogue>('/api/settings/llm-providers', { signal }),
    enabled: useBackendReachable(),
  });
