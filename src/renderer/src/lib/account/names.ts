import type { AccountProfile } from '#shared/wire/account.ts';

export const NAME_CHARS = 200;

/** How a person is shown: by name with the mail address below it, or by that alone. */
export function accountNames({ displayName, email }: Pick<AccountProfile, 'displayName' | 'email'>) {
  return displayName ? { name: displayName, email } : { name: email ?? '', email: null };
}

/** The name as it can be saved; undefined when it is none. */
export function cleanDisplayName(raw: string): string | undefined {
  const name = raw.trim().replace(/\s+/g, ' ');
  return name && name.length <= NAME_CHARS ? name : undefined;
}
