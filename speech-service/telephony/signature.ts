import { createHmac, timingSafeEqual } from 'node:crypto';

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

export function isSigned(signature: string, address: string, fields: URLSearchParams, token: string): boolean {
  const [given, wanted] = [Buffer.from(signature), Buffer.from(signForm(address, fields, token))];
  // Without a token anybody could sign.
  return token !== '' && given.length === wanted.length && timingSafeEqual(given, wanted);
}
