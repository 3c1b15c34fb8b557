/*
 * Reads the state of the tokens from the backend. The hook keeps it in the query cache, while the
 * separate check asks the same route with fresh=1 and hands its answer to the caller without
 * writing it to that cache.
 */
import { useQuery } from '@tanstack/react-query';
import type { PlainKey } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { TokenSource, TokenState } from '#shared/wire/outside.ts';
import * as tokenRoutes from '#shared/wire/routes/hub-token.ts';

/**
 * A new source in the wire type fails the type check until it has a label here.
 */
export const sourceKeys: Readonly<Record<TokenSource['source'], PlainKey>> = {
  app: 'settings.hf_source_app_label',
  env: 'settings.hf_source_env_label',
  'hf-cli': 'settings.hf_source_cli_label',
};

export const useTokenState = () =>
  useQuery({
    queryKey: queryKeys.hfTokenState,
    // The signal lets the query abort the request when its result is no longer wanted.
    queryFn: ({ signal }) => apiJson(tokenRoutes.state, { signal }),
    enabled: useBackendReachable(),
  });

/** Has the hub look at every token again. */
export const checkTokens = (): Promise<TokenState> => apiJson(tokenRoutes.state, { query: { fresh: '1' } });
