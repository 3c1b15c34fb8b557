import { setBackendEnv } from '#page/lib/backend/set-env.ts';

/** Programs look for one spelling or the other: all of them say the same. */
const PROXY_KEYS = ['HTTP_PROXY', 'HTTPS_PROXY', 'ALL_PROXY', 'http_proxy', 'https_proxy', 'all_proxy'] as const;

/** An empty address switches the proxy off. */
export async function saveProxyPreference(value: string, setEnv: typeof setBackendEnv = setBackendEnv): Promise<void> {
  for (const key of PROXY_KEYS) await setEnv(key, value.trim());
}
