const DOTS = '•'.repeat(8);
/** The dots as they stand, and as an address spells them. */
const ONLY_DOTS = /^(?:•|%E2%80%A2)+$/i;
/** A scheme and a name with a colon, the password, and the last "@": a password may hold anything. */
const PASSWORD = /^((?:[a-z\d+.-]+:\/\/)?[^:@/]*:)(?!\/\/)(.*)(?=@)/i;

const passwordIn = (address: string) => PASSWORD.exec(address)?.[2];

/** A proxy's address as it may be shown. */
export const maskProxy = (address: string): string => address.replace(PASSWORD, `$1${DOTS}`);

/** Whether dots stand where the password belongs. */
export const isMaskedProxy = (address: string): boolean => ONLY_DOTS.test(passwordIn(address) ?? '');

/** Puts the password of the stored address where only its dots were left standing. */
export function unmaskProxy(typed: string, stored: string): string {
  const password = passwordIn(stored);
  if (!password || !isMaskedProxy(typed)) return typed;
  return typed.replace(PASSWORD, (_, start: string) => start + password);
}
