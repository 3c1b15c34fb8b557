/*
 * Sends requests to the backend and turns whatever comes back into a response, parsed JSON or a
 * thrown error. The JSON helpers go through apiFetch, which adds credentials for backend addresses
 * only and hands the request to a retry loop. That loop repeats attempts that got no answer; an
 * answer with an error status ends it and is thrown by apiFetch. Refused credentials are also
 * announced as a window event before the throw.
 */
import { UNREACHABLE_HEADER } from '#shared/utils/unreachable-header.ts';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { recordBackendContact } from '#page/lib/backend/contact.ts';
import { backendLifecycleStage, type LifecycleProbe } from './lifecycle.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { clearAdminSession, getAdminSession, type AdminSession } from './admin-session.ts';
import { _isApiTarget, API, apiUrl } from './base-address.ts';
import { AUTH_REQUIRED_EVENT } from '#page/lib/api/link-credentials.ts';
import { credentialsImported, withCredentials } from './credentials.ts';
import { errorOf, readError } from './errors.ts';
import { explainNoAnswer } from './no-answer.ts';

/**
 * The patient way to the backend, which also works where the page runs outside the application's window: it waits for a
 * backend that is starting, and in the end says why there was no answer.
 */
export interface DirectRequest extends RequestInit {
  /** False: one attempt only. */
  retryTransport?: boolean;
}

const TRANSPORT_RETRY_BACKOFF_MS = [400, 900, 1600];
const RESTART_WAIT_INTERVAL_MS = 1500;
const STARTUP_GRACE_MS = 120_000;
const RECONCILE_MS = 12_000;
const RECONCILE_INTERVAL_MS = 1000;

/** How long to wait for the backend before the next attempt; none when the host gives no hope. */
function waitFor({ stage }: LifecycleProbe, elapsed: number): number | undefined {
  // A starting backend is polled until the caller's grace period ends, while one reported ready
  // yet not answering gets only the first 12 seconds: at 5 s elapsed the wait is 1000 ms, at 13 s
  // there is none.
  if (stage === 'starting') return RESTART_WAIT_INTERVAL_MS;
  return stage === 'ready' && elapsed < RECONCILE_MS ? RECONCILE_INTERVAL_MS : undefined;
}

async function send(url: string, init: RequestInit, toBackend: boolean): Promise<Response> {
  const response = await fetch(url, init);
  if (!toBackend) return response;
  // An answer with this header counts as no answer: throwing here puts it on the same retry path
  // as a failed fetch, and keeps it from being recorded as contact.
  if (response.headers.has(UNREACHABLE_HEADER)) throw new Error(await response.text());
  recordBackendContact();
  return response;
}

/**
 * The method is not looked at, so a POST is repeated like a GET unless retry is false.
 */
async function reach(url: string, init: RequestInit, toBackend: boolean, retry: boolean): Promise<Response> {
  const { signal } = init;
  const started = Date.now();
  let probe: LifecycleProbe = { stage: 'unknown', message: null };
  for (let attempts = 1; ; attempts++) {
    if (signal?.aborted) throw new DOMException('Aborted', 'AbortError');
    let transport: string;
    try {
      return await send(url, init, toBackend);
    } catch (error) {
      if (signal?.aborted || isAbortError(error)) throw error;
      transport = describeError(error);
    }
    const elapsed = Date.now() - started;
    // Failures one to three wait 400, 900 and 1600 ms without a probe. From the fourth on the
    // index runs past the list, and the lifecycle stage decides.
    let wait = retry ? TRANSPORT_RETRY_BACKOFF_MS[attempts - 1] : undefined;
    if (retry && wait === undefined && elapsed < STARTUP_GRACE_MS) {
      probe = await backendLifecycleStage();
      wait = waitFor(probe, elapsed);
    }
    if (wait === undefined) throw await explainNoAnswer({ transport, started, attempts, probe, signal });
    await abortableDelay(wait, signal);
  }
}

/** A refusal of the credentials is announced, unless a newer session has replaced the refused one meanwhile. */
function announceRefusedCredentials(status: number, detail: unknown, sent: AdminSession | null): void {
  const text = typeof detail === 'string' ? detail.toLowerCase() : '';
  if (status !== 401 && !(status === 403 && text.includes('admin api key'))) return;
  const mode = text.includes('api key') ? 'apikey' : 'pin';
  if (mode === 'apikey') {
    const current = getAdminSession(API);
    // With no session sent, any session found now counts as newer, so the event is withheld.
    if (current && current.token !== sent?.token) return;
    if (sent) clearAdminSession();
  }
  window.dispatchEvent(new CustomEvent(AUTH_REQUIRED_EVENT, { detail: { mode } }));
}

export async function apiFetch(
  path: string,
  { retryTransport = true, ...init }: DirectRequest = {},
): Promise<Response> {
  await credentialsImported;
  const url = apiUrl(path);
  const toBackend = _isApiTarget(url);
  const { headers, session } = toBackend ? withCredentials(init.headers) : { headers: init.headers, session: null };
  // Set after init, so a caller's own credentials mode cannot override it for the backend.
  const request: RequestInit = { ...init, headers, ...(toBackend && { credentials: 'include' }) };
  const response = await reach(url, request, toBackend, retryTransport);
  if (response.ok) return response;
  const body = await readError(response);
  const error = errorOf(response, body, url, toBackend);
  if (toBackend) announceRefusedCredentials(response.status, body.detail, session);
  throw error;
}

export async function apiJson<Result = unknown>(path: string, options?: DirectRequest): Promise<Result> {
  return (await (await apiFetch(path, options)).json()) as Result;
}

export function apiPost<Result = unknown>(path: string, body?: unknown, options?: DirectRequest): Promise<Result> {
  // FormData goes out without a Content-Type set here, because the browser must add the multipart
  // boundary itself.
  if (body === undefined || body === null || body instanceof FormData)
    return apiJson(path, { ...options, method: 'POST', body: body ?? null });
  const headers = new Headers(options?.headers);
  if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
  return apiJson(path, { ...options, method: 'POST', headers, body: JSON.stringify(body) });
}
