/*
 * Describes which voice each outside client speaks in. No route here is open to guests.
 */
import type { ClientVoice } from '../client-voices.ts';
import { optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

export const list = route('GET /api/mcp/bindings', {
  summary: 'The outside clients that have a voice of their own',
  gives: gives<readonly ClientVoice[]>(),
});

/**
 * The client is named in the body here, but in the path when it is removed. Only `client_id` has
 * to be given.
 */
export const choose = route('PUT /api/mcp/bindings', {
  summary: 'Choose the voice of an outside client',
  json: { client_id: text, label: optional(text), profile_id: optional(text) },
  gives: gives<ClientVoice>(),
});

export const remove = route('DELETE /api/mcp/bindings/{client}', {
  summary: 'Let an outside client speak in the default voice',
  gives: gives<object>(),
});
