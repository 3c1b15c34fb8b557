import { setBackendEnv } from '#page/lib/backend/set-env.ts';

/** Programs look for one spelling or the other: all of them say the same. */
const PROXY_KEYS = ['HTTP_PROXY', 'HTTPS_PROXY', 'ALL_PROXY', 'http_proxy', 'https_proxy', 'all_proxy'] as const;

/** An empty address switches the proxy off. */
export async function saveProxyPreference(value: string, setEnv: typeof setBackendEnv = setBackendEnv): Promise<void> {
  for (const key of PROXY_KEYS) await setEnv(key, value.trim());
}

const DOTS = '•'.repeat(8);
/** Up to its last "@" an address may hold a name and a password; the password may hold anything but a slash. */
const PASSWORD = /^((?:[a-z\d+.-]+:\/\/)?[^:@/]*:)([^/]*)(?=@[^@/]*)/i;

/** The address as it may be shown. */
export const maskProxy = (address: string): string => address.replace(PASSWORD, `$1${DOTS}`);

/** Puts the password of the stored address where only its dots were left standing. */
export function unmaskProxy(typed: string, stored: string): string {
  const password = PASSWORD.exec(stored)?.[2];
  if (password === undefined || PASSWORD.exec(typed)?.[2] !== DOTS) return typed;
  return typed.replace(PASSWORD, (_, start: string) => start + password);
}
