import { serverOf } from './other-server.ts';

const DOTS = '•'.repeat(8);
/** The dots as they stand, and as an address spells them. */
const ONLY_DOTS = /^(?:•|%E2%80%A2)+$/i;
/** A scheme with the user's name, then the secret up to the last "@": either may hold an "@" or a slash. */
const SECRET = /^((?:[a-z\d+.-]+:\/\/)?(?:[^:]*:)?)(.+)(?=@)/is;

/** Empty when the address has none. */
export const secretIn = (address: string): string => SECRET.exec(address)?.[2] ?? '';

/** A proxy's address as it may be shown. What stands alone before the "@" may be a token, so it is hidden too. */
export const maskProxy = (address: string): string => address.replace(SECRET, `$1${DOTS}`);

function serverIn(address: string) {
  // A slash in the secret would end the address there.
  const shown = maskProxy(address);
  return serverOf(/^[a-z\d+.-]+:\/\//i.test(shown) ? shown : `http://${shown}`);
}

/**
 * Puts the stored secret where only its dots were left standing. Undefined when it has to be typed again: there is
 * none, or the address names another server, which must not learn it.
 */
export function unmaskProxy(typed: string, stored: string): string | undefined {
  if (!ONLY_DOTS.test(secretIn(typed))) return typed;
  const secret = secretIn(stored);
  if (!secret || serverIn(typed) !== serverIn(stored)) return undefined;
  return typed.replace(SECRET, (_, start: string) => start + secret);
}
