import * as v from 'valibot';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { readKept, wholeOrNull } from '#shared/utils/stored.ts';
import { readBoundedText } from './bounded-body.ts';

/**
 * A backend that the page reaches by itself asks for a master key. The page gives it away once, for a session of some
 * hours, and never keeps it: on the backend's own origin the session is a cookie, elsewhere a token in local storage.
 */
const adminSession = v.object({
  token: v.pipe(v.string(), v.regex(/^kss_admin_session_[\w-]{43}$/)),
  /** In seconds since 1970. */
  expiresAt: v.pipe(v.number(), v.finite()),
  /** The backend that issued it. */
  apiBase: v.string(),
});
export type AdminSession = v.InferOutput<typeof adminSession>;

const SESSION_KEY = 'ks_admin_session';
/** Counts changes, so that a slow exchange in one tab does not overwrite what another has done meanwhile. */
const EPOCH_KEY = 'ks_admin_session_epoch';
export const LS_API_KEY = 'ks_api_key';
export const CSRF_HEADER_NAME = 'X-Ondrelle-CSRF';

const MAX_LIFETIME_SECONDS = 32_400;
const MAX_RECORD_CHARS = 4096;
const MAX_KEY_CHARS = 8192;
const MAX_TIMEOUT_MS = 60_000;

export class AuthSessionError extends Error {
  override readonly name = 'AuthSessionError';
  /** Of the answer that refused; none when there was no answer. */
  readonly status: number | undefined;

  constructor(status?: number) {
    super('Remote administrator authentication failed.');
    this.status = status;
  }
}

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

/** Local storage may be closed to the page; then there is no session. */
function attempt<Result>(action: () => Result): Result | null {
  try {
    return action();
  } catch {
    return null;
  }
}

export function normalizedApiBase(raw: string): string {
  const url = URL.parse(raw.trim());
  const plain = url && /^https?:$/.test(url.protocol) && !url.username && !url.password && !url.search && !url.hash;
  if (!plain) throw new AuthSessionError();
  return url.href.replace(/\/+$/, '');
}

export const isSameOriginApi = (apiBase: string, page: Pick<Location, 'origin'> = location): boolean =>
  attempt(() => new URL(normalizedApiBase(apiBase)).origin === page.origin) ?? false;

const nowInSeconds = (now: number) => now / 1000;

const parseSession = (text: string): AdminSession | null =>
  text.length > MAX_RECORD_CHARS ? null : readKept(wholeOrNull(adminSession), text);

const isExpired = ({ expiresAt }: AdminSession, now: number) => expiresAt <= nowInSeconds(now);

export function getAdminSession(
  apiBase: string,
  { storage = () => localStorage, now = Date.now() }: { storage?: () => Store; now?: number } = {},
): AdminSession | null {
  return attempt(() => {
    const base = normalizedApiBase(apiBase);
    const text = storage().getItem(SESSION_KEY);
    if (text === null) return null;
    const session = parseSession(text);
    if (!session || isExpired(session, now) || session.expiresAt > nowInSeconds(now) + MAX_LIFETIME_SECONDS) {
      storage().removeItem(SESSION_KEY);
      return null;
    }
    return session.apiBase === base ? session : null;
  });
}

function raiseEpoch(storage: Store): void {
  attempt(() => {
    const epoch = Number(storage.getItem(EPOCH_KEY) ?? Number.NaN);
    storage.setItem(EPOCH_KEY, String(Number.isSafeInteger(epoch) && epoch >= 0 ? epoch + 1 : 1));
  });
}

export function clearAdminSession(storage: () => Store = () => localStorage): void {
  attempt(() => {
    storage().removeItem(SESSION_KEY);
    raiseEpoch(storage());
  });
}

/** When the session of an answer ends, or null when the answer gives no acceptable time. */
export function responseExpiry(payload: Record<string, unknown>, nowMs: number): number | null {
  const now = nowInSeconds(nowMs);
  const { expires_in: lifetime, expires_at: moment } = payload;
  const expiry = typeof lifetime === 'number' ? now + lifetime : 'expires_in' in payload ? null : moment;
  return typeof expiry === 'number' && expiry > now && expiry <= now + MAX_LIFETIME_SECONDS ? expiry : null;
}

interface ExchangeOptions {
  apiBase: string;
  fetchImpl?: typeof fetch;
  storage?: () => Store;
  timeoutMs?: number;
  now?: () => number;
}

/** Gives the master key away for a session. Every failure is an `AuthSessionError`; the key itself is stored nowhere. */
export async function exchangeApiKey(
  apiKey: string,
  { apiBase, fetchImpl = fetch, storage = () => localStorage, timeoutMs = 10_000, now = Date.now }: ExchangeOptions,
): Promise<{ transport: 'cookie' } | { transport: 'bearer'; expiresAt: number }> {
  const key = apiKey.trim();
  if (!key || key.length > MAX_KEY_CHARS) throw new AuthSessionError();
  const base = normalizedApiBase(apiBase);
  const transport = isSameOriginApi(base) ? 'cookie' : 'bearer';
  const store = attempt(storage);
  const read = (name: string) => attempt(() => store?.getItem(name) ?? null);
  const before = { session: read(SESSION_KEY), epoch: read(EPOCH_KEY) };

  const response = await fetchImpl(`${base}/api/auth/session`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${key}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ transport }),
    credentials: 'include',
    cache: 'no-store',
    redirect: 'error',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.timeout(Math.min(Math.max(timeoutMs, 1), MAX_TIMEOUT_MS)),
  }).catch(() => {
    throw new AuthSessionError();
  });

  if (transport === 'cookie') {
    if (response.status !== 204) throw new AuthSessionError(response.status);
    attempt(() => {
      if (read(SESSION_KEY) === before.session) store?.removeItem(SESSION_KEY);
    });
    if (store) raiseEpoch(store);
    attempt(() => store?.removeItem(LS_API_KEY));
    return { transport };
  }

  const refused = () => new AuthSessionError(response.status);
  if (response.status !== 201) throw refused();
  const payload = parseRecord(
    await readBoundedText(response).catch(() => {
      throw refused();
    }),
  );
  const { token } = payload;
  const expiresAt = responseExpiry(payload, now());
  if (!v.is(adminSession.entries.token, token) || expiresAt === null) throw refused();

  const old = before.session === null ? null : parseSession(before.session);
  const stored = read(SESSION_KEY);
  // A read by another part of the page may have cleaned away the expired record in the meantime.
  const untouched = stored === before.session || (stored === null && old !== null && isExpired(old, now()));
  const session: AdminSession = { token, expiresAt, apiBase: base };
  const kept =
    store !== null &&
    untouched &&
    read(EPOCH_KEY) === before.epoch &&
    attempt(() => {
      store.setItem(SESSION_KEY, JSON.stringify(session));
      return true;
    });
  if (!kept) throw new AuthSessionError();
  raiseEpoch(store);
  attempt(() => store.removeItem(LS_API_KEY));
  return { transport, expiresAt };
}
