import { UNREACHABLE_HEADER } from '#shared/utils/unreachable-header.ts';
import { tr } from '../../i18n/index.ts';
import { recordBackendContact } from '../backend/contact.ts';
import { isBackendReachable } from '../backend/stage.ts';
import { getBackendStatusSnapshot } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { ApiError, isAbortError } from './api-error.ts';
import { errorFromResponse } from './error-from-response.ts';
import { AUTH_REQUIRED_EVENT } from './link-credentials.ts';
import { apiPath } from './urls.ts';

/** No answer came, or only a part of it. */
export const backendUnreachable = () => new ApiError(0, tr('tts_errors.backend_unreachable'));

/** One request to the backend through the host, which adds what authorization it needs. Never retries by itself. */
export async function apiFetch(path: string, init?: RequestInit): Promise<Response> {
  if (getBridge()?.backend && !isBackendReachable(getBackendStatusSnapshot().stage)) throw backendUnreachable();
  let response: Response;
  try {
    response = await fetch(apiPath(path), init);
  } catch (error) {
    throw isAbortError(error) ? error : backendUnreachable();
  }
  if (response.headers.has(UNREACHABLE_HEADER)) throw backendUnreachable();
  recordBackendContact();
  if (response.status === 401 && !getBridge()) window.dispatchEvent(new Event(AUTH_REQUIRED_EVENT));
  if (!response.ok) throw await errorFromResponse(response);
  return response;
}

export async function apiJson<Result = unknown>(path: string, init?: RequestInit): Promise<Result> {
  let request = init;
  if (typeof init?.body === 'string') {
    const headers = new Headers(init.headers);
    if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
    request = { ...init, headers };
  }
  return (await (await apiFetch(path, request)).json()) as Result;
}
