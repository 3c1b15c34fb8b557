import { AUTH_REQUIRED_EVENT, _parseDeepLinkCredentials } from '#page/lib/api/link-credentials.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { PIN_HEADER } from '#shared/wire/sharing.ts';
import {
  CSRF_HEADER_NAME,
  exchangeApiKey,
  getAdminSession,
  isSameOriginApi,
  LS_API_KEY,
  type AdminSession,
} from './admin-session.ts';
import { API } from './base-address.ts';

const PIN_KEY = 'ks_pin';

function attempt<Result>(action: () => Result): Result | undefined {
  try {
    return action();
  } catch {
    return undefined;
  }
}

/** Takes the credentials out of the page's address, and exchanges a master key for a session. */
export async function _bootstrapBrowserCredentials(exchange = exchangeApiKey): Promise<void> {
  const { pin, apiKey, cleanUrl, scrubbed } = _parseDeepLinkCredentials(location.href);
  if (scrubbed) attempt(() => history.replaceState(history.state, '', cleanUrl));
  if (pin) attempt(() => sessionStorage.setItem(PIN_KEY, pin));
  const key = apiKey || attempt(() => localStorage.getItem(LS_API_KEY));
  // A stored key of an older version is removed by the exchange, once it has worked.
  if (key) await exchange(key, { apiBase: API });
}

/** Inside the window the host holds all credentials. */
export const credentialsImported: Promise<void> =
  typeof window === 'undefined' || getBridge()
    ? Promise.resolve()
    : _bootstrapBrowserCredentials().catch(() => {
        window.dispatchEvent(new CustomEvent(AUTH_REQUIRED_EVENT, { detail: { mode: 'apikey' } }));
      });

/** What a request to the backend says about who sends it, and the session that it says it with. */
export function withCredentials(given?: HeadersInit): { headers: Headers; session: AdminSession | null } {
  const headers = new Headers(given);
  if (getBridge()) return { headers, session: null };
  const pin = attempt(() => sessionStorage.getItem(PIN_KEY));
  const session = getAdminSession(API);
  if (pin) headers.set(PIN_HEADER, pin);
  if (session) headers.set('Authorization', `Bearer ${session.token}`);
  if (isSameOriginApi(API)) headers.set(CSRF_HEADER_NAME, '1');
  return { headers, session };
}
