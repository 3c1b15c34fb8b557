import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import { absoluteApiBase } from '#page/lib/api/urls.ts';
import { isGuest } from '#page/lib/guest.ts';

export const LS_BACKEND_URL = 'ks_backend_url';

type Settings = Record<string, string | boolean | undefined>;
type PageWindow = Pick<Window, 'localStorage' | 'location'> & { ondrelle?: unknown; __KESTRANE_API_BASE__?: unknown };

function storedAddress(page: PageWindow | undefined): string | null {
  try {
    return page?.localStorage.getItem(LS_BACKEND_URL) ?? null;
  } catch {
    return null;
  }
}

/** Where the backend answers: through the host inside the window, else where the user, the page or the build says. */
export function _resolveApiBase(env: Settings, page?: PageWindow): string {
  if (page?.ondrelle) return absoluteApiBase();
  const given = [
    storedAddress(page),
    page?.__KESTRANE_API_BASE__,
    env['VITE_KESTRANE_API_BASE'],
    env['VITE_BACKEND_URL'],
  ].find((address) => typeof address === 'string' && address !== '');
  if (given) return (given as string).replace(/\/+$/, '');
  const port = env['VITE_BACKEND_PORT'] || DEFAULT_BACKEND_PORT;
  if (!page) return `http://127.0.0.1:${port}`;
  // A shared studio has the page itself at the top.
  if (isGuest()) return absoluteApiBase();
  return env['DEV'] ? `http://${page.location.hostname}:${port}` : page.location.origin;
}

/** Fixed for the page's life: another address counts from the next load on. */
export const API = _resolveApiBase(import.meta.env, typeof window === 'undefined' ? undefined : window);

export const apiUrl = (path: string): string =>
  !path ? API : path.startsWith('http') ? path : `${API}${path.startsWith('/') ? '' : '/'}${path}`;

/** Whether a request goes to the backend. Any other may be sent, but never with credentials. */
export function _isApiTarget(url: string, base = API): boolean {
  const [target, home] = [URL.parse(url), URL.parse(base)];
  if (!target || !home || target.origin !== home.origin) return false;
  const prefix = home.pathname.replace(/\/+$/, '');
  return target.pathname === prefix || target.pathname.startsWith(`${prefix}/`);
}
