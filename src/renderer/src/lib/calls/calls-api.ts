import type { CallReadinessItem, CallRecord, CallSettings, NewCallRequest } from '#shared/wire/calls.ts';
import * as callRoutes from '#shared/wire/routes/calls.ts';
import { ApiError } from '../api/api-error.ts';
import { apiAddress, apiFetch, apiJson } from '../api/client.ts';

/** After this long without an answer a person must be able to try again to hang up. */
const HANG_UP_MS = 8000;

export const startCall = async (request: NewCallRequest, signal: AbortSignal): Promise<CallRecord> =>
  (await apiJson(callRoutes.place, { json: request, signal })).call;

export const listCalls = async (signal?: AbortSignal): Promise<CallRecord[]> =>
  (await apiJson(callRoutes.list, { query: { limit: 50 }, signal })).calls;

export const getCall = (id: string, signal?: AbortSignal): Promise<CallRecord> =>
  apiJson(callRoutes.read, { path: { id }, signal });

// Some backends answer these with nothing at all, which is no failure.

/** Has the agent's voice speak the text. */
export async function sayOnCall(id: string, text: string): Promise<void> {
  await apiFetch(callRoutes.say, { path: { id }, json: { text } });
}

/** Hands the call to the person, or back to the agent. */
export async function setTakeover(id: string, enabled: boolean): Promise<void> {
  await apiFetch(callRoutes.takeOver, { path: { id }, json: { enabled } });
}

export async function hangUp(id: string): Promise<void> {
  await apiFetch(callRoutes.hangUp, { path: { id }, signal: AbortSignal.timeout(HANG_UP_MS) });
}

export const getCallSettings = (signal?: AbortSignal): Promise<CallSettings> =>
  apiJson(callRoutes.settings, { signal });

/** Changes only the fields that are given. */
export const saveCallSettings = (settings: Partial<CallSettings>): Promise<CallSettings> =>
  apiJson(callRoutes.changeSettings, { json: settings });

type Items = CallReadinessItem[];

/** Backends name the list differently, and some send it alone. */
const itemsOf = (answer: Items | { items?: Items; checklist?: Items }): Items =>
  Array.isArray(answer) ? answer : (answer.items ?? answer.checklist ?? []);

/** What calls need. */
export const getCallReadiness = async (signal?: AbortSignal): Promise<Items> =>
  itemsOf(await apiJson(callRoutes.readiness, { signal }));

export const callEventsUrl = (id: string): string => apiAddress(callRoutes.follow, { path: { id } });

/** The backend knows no calls at all, unlike one that fails or can't be reached. */
export const callsUnavailable = (error: unknown): boolean =>
  error instanceof ApiError && (error.status === 404 || error.status === 405);
