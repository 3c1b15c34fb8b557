import { useQuery } from '@tanstack/react-query';
import type { PlainKey } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';

/** One place that a token for the model hub can come from. The token itself never gets here. */
export interface TokenSource {
  source: 'app' | 'env' | 'hf-cli';
  set: boolean;
  masked?: string | null;
  /** Whether the hub has accepted it; nothing when it wasn't asked. */
  whoami_ok?: boolean | null;
  whoami_user?: string | null;
}

export interface TokenState {
  sources: TokenSource[];
  /** The source in use. */
  active?: string | null;
}

export const sourceKeys: Readonly<Record<TokenSource['source'], PlainKey>> = {
  app: 'settings.hf_source_app_label',
  env: 'settings.hf_source_env_label',
  'hf-cli': 'settings.hf_source_cli_label',
};

const STATE = '/api/settings/hf-token/state';

export const useTokenState = () =>
  useQuery({
    queryKey: queryKeys.hfTokenState,
    queryFn: ({ signal }) => apiJson<TokenState>(STATE, { signal }),
    enabled: useBackendReachable(),
  });

/** Has the hub look at every token again. */
export const checkTokens = (): Promise<TokenState> => apiJson(`${STATE}?fresh=1`);
