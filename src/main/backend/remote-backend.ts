import { join } from 'node:path';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import { growing } from '#shared/utils/stored.ts';
import type { RemoteFailure, RemoteProbe } from '#shared/wire/backend.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import * as sessionRoutes from '#shared/wire/routes/sessions.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { GUEST_HEADER } from '#shared/wire/sharing.ts';
import { askBackend, bearer } from './ask-backend.ts';
import type { RemoteSession } from './backend-link.ts';

const MAX_RESPONSE_BYTES = 16_384;
const MAX_SESSION_SECONDS = 32_400;
const MAX_KEY_LENGTH = 8192;
const SESSION_TOKEN = /^kss_admin_session_[\w-]{43}$/;
/** People type the port of the backend's web interface for the one of its API. */
const WEB_INTERFACE_PORT = '7443';
/** As the studio's owner copies it for other devices. */
const SHARED_LINK = /^https?:.*[?&]pin=/i;

/** The address of a backend on another computer in its one form, without slashes at the end. */
export function normalizeRemoteUrl(raw: string): string {
  const text = raw.trim();
  if (!text) throw new Error('A backend URL is required');
  const url = new URL(text);
  const plain = !url.username && !url.password && !/[?#]/.test(url.href);
  if (!plain || (url.protocol !== 'http:' && url.protocol !== 'https:')) throw new Error('Invalid backend URL');
  return url.href.replace(/\/+$/, '');
}

/** People write one address in many ways. */
export function isAddressOf(target: string, raw: string): boolean {
  try {
    return normalizeRemoteUrl(raw) === target;
  } catch {
    return false;
  }
}

/** No address stands for the local backend. */
const remote = growing({ url: v.nullable(v.string()) });

/** Keeps the address alone: the session ends with the application, and the key is never kept at all. */
export const remoteBackendFile = (userData: string) => hostFile(join(userData, 'remote-backend.json'), remote);
export type RemoteBackendFile = ReturnType<typeof remoteBackendFile>;

/** The saved address, or null for the local backend. */
export function loadRemoteBackend(file: RemoteBackendFile): string | null {
  try {
    const url = file.read()?.url ?? null;
    return url === null ? null : normalizeRemoteUrl(url);
  } catch {
    return null;
  }
}

export type FoundRemote = { ok: true; detail: string; target: string; session: RemoteSession | null };

/** Looks whether a usable backend answers at the address, and trades the key for a session. Never fails. */
export async function probeRemoteBackend(
  rawUrl: string,
  masterKey: string,
  timeoutMs = 5000,
): Promise<FoundRemote | RemoteFailure> {
  let target: string;
  try {
    target = normalizeRemoteUrl(rawUrl);
  } catch {
    const target = rawUrl.trim();
    return { ok: false, kind: SHARED_LINK.test(target) ? 'shared_studio' : 'invalid', target };
  }
  const fail = (kind: RemoteFailure['kind'], status?: number): RemoteFailure => ({
    ok: false,
    kind,
    ...(status !== undefined && { status }),
    target,
  });
  const refusal = (status: number) => fail(status === 401 || status === 403 ? 'auth' : 'http', status);
  const as = (requestHeaders: Record<string, string>) => ({ baseUrl: target, requestHeaders });
  const manner = { timeoutMs, maxBytes: MAX_RESPONSE_BYTES };

  try {
    const health = await askBackend(as({}), healthRoutes.read, manner);
    const { status, version, device } = health.fields;
    if (!health.ok || status !== 'ok' || typeof version !== 'string' || typeof device !== 'string') {
      const studio = await askBackend({ baseUrl: `${target}/api`, requestHeaders: {} }, healthRoutes.read, manner);
      if (studio.headers[GUEST_HEADER]) return fail('shared_studio');
      return health.ok ? fail('wrong_port') : fail('http', health.status);
    }

    let session: RemoteSession | null = null;
    const key = masterKey.trim();
    if (key.length > MAX_KEY_LENGTH) return fail('auth', 401);
    if (key) {
      const wish = { json: { transport: 'bearer' }, ...manner } as const;
      const answer = await askBackend(as(bearer({ token: key })), sessionRoutes.open, wish);
      if (answer.status !== 201) return refusal(answer.status);
      const { token, expires_in: seconds } = answer.fields;
      const validToken = typeof token === 'string' && SESSION_TOKEN.test(token);
      if (!validToken || typeof seconds !== 'number' || !(seconds > 0 && seconds <= MAX_SESSION_SECONDS)) {
        return fail('auth', 201);
      }
      session = { token, expiresAt: Date.now() / 1000 + seconds };
    }

    const info = await askBackend(as(session ? bearer(session) : {}), systemRoutes.info, manner);
    if (!info.ok) return refusal(info.status);
    if (typeof info.fields.app_version !== 'string') return fail('wrong_port');
    return { ok: true, detail: `${version} on ${device}`, target, session };
  } catch (error) {
    return fail(new URL(target).port === WEB_INTERFACE_PORT ? 'wrong_port' : transportFailure(error));
  }
}

function transportFailure(error: unknown): RemoteFailure['kind'] {
  if (!(error instanceof Error)) return 'network';
  if (error.name === 'TimeoutError' || error.name === 'AbortError') return 'timeout';
  return /certificate|cert_|ssl|tls/i.test(error.message) ? 'tls' : 'network';
}

export const publicProbe = (found: FoundRemote | RemoteFailure): RemoteProbe =>
  found.ok ? { ok: true, detail: found.detail, target: found.target, authenticated: found.session !== null } : found;
