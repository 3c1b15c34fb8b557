import { posix } from 'node:path';

/** Whatever lies below signs somebody in, or shows and changes who may. */
const AUTHENTICATION = /^\/api\/auth(?:\/|$)/i;

/** Where the backend has what an agent asks for; undefined: it isn't for agents. */
export function bridgeTarget(baseUrl: string, asked: string): URL | undefined {
  // Two slashes would begin the name of another computer.
  if (!asked.startsWith('/') || asked.startsWith('//') || !URL.canParse(asked, 'http://backend')) return undefined;
  const { pathname, search } = new URL(asked, 'http://backend');
  let path: string;
  try {
    path = decodeURIComponent(pathname);
  } catch {
    return undefined;
  }
  if (AUTHENTICATION.test(posix.normalize(path))) return undefined;
  const target = new URL(baseUrl);
  target.pathname = target.pathname.replace(/\/+$/, '') + pathname;
  target.search = search;
  target.hash = '';
  return target;
}
