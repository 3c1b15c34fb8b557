import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import type { Route } from './route.ts';

interface Entry {
  route: Route;
  parts: string[];
}

const isParameter = (part: string) => part.startsWith('{');

/** People leave the slash at the end out. One too many is another matter: an empty name must not stand for a whole list. */
const waysTo = (path: string) => (/.\/$/.test(path) ? [path, path.slice(0, -1)] : [path]);

/** Finds the route of a request. A literal part of a path wins over a parameter in the same place. */
export function createRouter(routes: readonly Route[]) {
  const entries: Entry[] = routes
    .flatMap((route) => waysTo(route.path).map((path) => ({ route, parts: path.split('/').slice(1) })))
    .toSorted((a, b) => a.parts.filter(isParameter).length - b.parts.filter(isParameter).length);

  return (method: string, pathname: string): { route: Route; params: Record<string, string> } => {
    const given = pathname.split('/').slice(1).map(decode);
    const fitting = entries.filter(
      ({ parts }) =>
        parts.length === given.length && parts.every((part, i) => (isParameter(part) ? given[i] : part === given[i])),
    );
    const wanted = method === 'HEAD' ? 'GET' : method;
    const found = fitting.find(({ route }) => route.method === wanted);
    if (!found) throw fitting.length > 0 ? new Refusal(405, 'Method Not Allowed') : new Refusal(404, 'Not Found');
    const params = Object.fromEntries(
      found.parts.flatMap((part, i) => (isParameter(part) ? [[part.slice(1, -1), given[i] ?? '']] : [])),
    );
    return { route: found.route, params };
  };
}

function decode(part: string) {
  try {
    return decodeURIComponent(part);
  } catch {
    throw new Refusal(400, say('The address is not properly encoded'));
  }
}
