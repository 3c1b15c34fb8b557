import type { IncomingMessage } from 'node:http';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';

const isOwnHost = (name: string) =>
  name === 'localhost' || name.endsWith('.localhost') || /^(127\.[\d.]+|\[::1\])$/.test(name);

function hostOf(address: string) {
  try {
    return new URL(address).hostname;
  } catch {
    return '';
  }
}

/** Web pages of other places must neither read nor change what lies here, also not under a borrowed name. */
export function isFromOutside({ headers }: Pick<IncomingMessage, 'headers'>) {
  const { origin, host } = headers;
  const stranger = origin !== undefined && origin !== 'app://ondrelle' && !isOwnHost(hostOf(origin));
  return stranger || !isOwnHost(hostOf(`http://${host ?? ''}`));
}

export const bearerOf = ({ headers }: Pick<IncomingMessage, 'headers'>) =>
  /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';

const isOpen = (path: string) => path === '/health' || path === '/api/auth/session' || path.startsWith('/control');

/** A locked service serves other machines as well; then the session decides and not where a call comes from. */
export function checkAccess({ conditions, sessions }: Service, request: IncomingMessage, path: string) {
  if (conditions.masterKey === undefined) {
    if (isFromOutside(request)) throw new Refusal(403, 'Only the application on this machine may use this service');
  } else if (!isOpen(path) && !sessions.holds(bearerOf(request))) throw new Refusal(401, 'Sign in first');
}
