import type {
  CallAnswer,
  CallList,
  CallReadinessItem,
  CallRecord,
  CallSettings,
  NewCallRequest,
} from '#shared/wire/calls.ts';
import { ApiError } from '../api/api-error.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { apiPath } from '../api/urls.ts';

/** After this long without an answer a person must be able to try again to hang up. */
const HANG_UP_MS = 8000;

const callPath = (callId: string, part = '') => `/calls/${encodeURIComponent(callId)}${part}`;

/** Some backends answer these with nothing at all, which is no failure. */
async function order(path: string, body: object, signal?: AbortSignal): Promise<void> {
  await apiFetch(path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal,
  });
}

export const startCall = async (request: NewCallRequest, signal: AbortSignal): Promise<CallRecord> =>
  (await apiJson<CallAnswer>('/calls', { method: 'POST', body: JSON.stringify(request), signal })).call;

export const listCalls = async (signal?: AbortSignal): Promise<CallRecord[]> =>
  (await apiJson<CallList>('/calls?limit=50', { signal })).calls;

export const getCall = (callId: string, signal?: AbortSignal): Promise<CallRecord> =>
  apiJson(callPath(callId), { signal });

/** Has the agent's voice speak the text. */
export const sayOnCall = (callId: string, text: string): Promise<void> => order(callPath(callId, '/say'), { text });

/** Hands the call to the person, or back to the agent. */
export const setTakeover = (callId: string, enabled: boolean): Promise<void> =>
  order(callPath(callId, '/takeover'), { enabled });

export const hangUp = (callId: string): Promise<void> =>
  order(callPath(callId, '/hangup'), {}, AbortSignal.timeout(HANG_UP_MS));

export const getCallSettings = (signal?: AbortSignal): Promise<CallSettings> => apiJson('/calls/settings', { signal });

/** Changes only the fields that are given. */
export const saveCallSettings = (settings: Partial<CallSettings>): Promise<CallSettings> =>
  apiJson('/calls/settings', { method: 'PUT', body: JSON.stringify(settings) });

/** What calls need. Backends name the list differently, and some send it alone. */
export async function getCallReadiness(signal?: AbortSignal): Promise<CallReadinessItem[]> {
  type List = CallReadinessItem[];
  const answer = await apiJson<List | { items?: List; checklist?: List }>('/calls/readiness', { signal });
  return Array.isArray(answer) ? answer : (answer.items ?? answer.checklist ?? []);
}

export const callEventsUrl = (callId: string): string => apiPath(callPath(callId, '/events'));

/** The backend knows no calls at all, unlike one that fails or can't be reached. */
export const callsUnavailable = (error: unknown): boolean =>
  error instanceof ApiError && (error.status === 404 || error.status === 405);
