import type { IncomingMessage } from 'node:http';
import { openBackendBridge, type BackendBridge } from '#main/backend/backend-bridge.ts';
import type { AccountAccessToken } from './account-session.ts';

/** What the speech backend gets to sync with. It never sees the sign-in itself. */
export type AccountTokenGrant =
  | { signed_in: false; retry?: true }
  | {
      signed_in: true;
      /** What is synced belongs to this account alone. */
      account_id: string | null;
      access_token: string;
      /** Milliseconds since the epoch. */
      expires_at: number;
      organization_id: string | null;
      sync_api: string;
    };

export interface TokenBridgeParts {
  getToken: () => Promise<AccountAccessToken | null>;
  /** Changes with whoever is signed in. */
  generation: () => number;
  isSyncAllowed: () => boolean;
  isRemoteBackend: () => boolean;
  context: () => Promise<{ account_id: string | null; organization_id: string | null; sync_api: string }>;
  /** The cloud has refused the last token. */
  invalidate: () => void;
}

/** Hands short-lived access tokens to the speech backend. */
export const startAccountTokenBridge = (parts: TokenBridgeParts): Promise<BackendBridge> =>
  openBackendBridge((request) => answer(request, parts));

const RETRY: AccountTokenGrant = { signed_in: false, retry: true };

async function answer(
  { method, url = '' }: IncomingMessage,
  { getToken, generation, isSyncAllowed, isRemoteBackend, context, invalidate }: TokenBridgeParts,
): Promise<[status: number, body: AccountTokenGrant | { error: string }]> {
  if (method !== 'GET' || (url !== '/token' && url !== '/token?fresh=1')) return [404, { error: 'Not found' }];
  if (!isSyncAllowed() || isRemoteBackend()) return [200, { signed_in: false }];
  try {
    if (url.endsWith('fresh=1')) invalidate();
    const before = generation();
    const access = await getToken();
    if (!access) return [200, { signed_in: false }];
    const known = await context();
    // One person's token must not go out under another one's name.
    return generation() === before ? [200, { signed_in: true, ...access, ...known }] : [503, RETRY];
  } catch {
    return [503, RETRY];
  }
}
