import type { PlainKey, Translate } from '#page/i18n/keys.ts';
import { remoteAuth } from './address.ts';

/** Where a tool has the backend's key from, or why it gets none; null where nobody asks for one. */
export function keyHint(address: string, t: Translate, keyed: PlainKey = 'integrationCatalog.apiBearerHint') {
  const hint = { none: null, bearer: keyed, insecure: 'integrationCatalog.apiInsecureHint' as const }[
    remoteAuth(address)
  ];
  return hint && t(hint);
}

export const inOne = (...sentences: (string | null)[]): string => sentences.filter(Boolean).join(' ');
