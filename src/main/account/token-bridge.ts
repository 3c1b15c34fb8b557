import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { openLoopbackServer, sameText, type LoopbackServer } from '#main/loopback-server.ts';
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

export interface TokenBridge extends LoopbackServer {
  token: string;
}

/** Hands short-lived access tokens to the speech backend of this run, and to nobody else on this computer. */
export async function startAccountTokenBridge(parts: TokenBridgeParts): Promise<TokenBridge> {
  const token = randomBytes(32).toString('hex');
  const server = await openLoopbackServer((request, response) => {
    void answer(request, token, parts).then(([status, body]) => {
      response
        .writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store' })
        .end(JSON.stringify(body));
    });
  });
  return { ...server, token };
}

const RETRY: AccountTokenGrant = { signed_in: false, retry: true };

async function answer(
  { headers, method, url }: IncomingMessage,
  token: string,
  { getToken, generation, isSyncAllowed, isRemoteBackend, context, invalidate }: TokenBridgeParts,
): Promise<[status: number, body: AccountTokenGrant | { error: string }]> {
  // A page in a browser always names its origin; the backend has none.
  if (!sameText(headers.authorization ?? '', `Bearer ${token}`) || headers.origin !== undefined)
    return [403, { error: 'Forbidden' }];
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
