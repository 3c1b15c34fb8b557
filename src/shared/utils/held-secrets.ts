import { secretIn } from './proxy-password.ts';
import { REDACTED } from './scrub.ts';

/** Anything shorter may be a word of the text. */
const LEAST = 8;

/** Of an address that signs in: programs tell of its password alone, also as it was before it became part of one. */
function passwordsIn(secret: string): string[] {
  const password = secretIn(secret);
  try {
    return [password, decodeURIComponent(password)];
  } catch {
    return [password];
  }
}

/** As it is, as part of a JSON text, and as part of one that was logged as JSON. */
function quotedForms(secret: string): string[] {
  const quoted = JSON.stringify(secret).slice(1, -1);
  return [secret, quoted, JSON.stringify(quoted).slice(1, -1)];
}

/** All that secrets can look like in a text, the longest first: one may be a part of another. */
export const formsOfSecrets = (secrets: readonly string[]): string[] =>
  [...new Set(secrets.flatMap((secret) => [secret, ...passwordsIn(secret)]).flatMap(quotedForms))]
    .filter(({ length }) => length >= LEAST)
    .toSorted((one, other) => other.length - one.length);

/** Takes out what is known to be secret, whatever it looks like. */
export const withoutSecrets = (text: string, forms: readonly string[]): string =>
  forms.reduce((clean, form) => clean.replaceAll(form, REDACTED), text);
