import { createHmac } from 'node:crypto';
import { sameText } from '#node/same-text.ts';

/** How the provider signs a form that it sends: the address, then every field in the order of their names. */
export function signForm(address: string, fields: URLSearchParams, token: string): string {
  const text = [...new Set(fields.keys())]
    .toSorted()
    .flatMap((name) => [...new Set(fields.getAll(name))].toSorted().map((value) => name + value))
    .join('');
  return createHmac('sha1', token)
    .update(address + text)
    .digest('base64');
}

/** Without a token anybody could sign. */
export const isSigned = (signature: string, address: string, fields: URLSearchParams, token: string): boolean =>
  token !== '' && sameText(signature, signForm(address, fields, token));
