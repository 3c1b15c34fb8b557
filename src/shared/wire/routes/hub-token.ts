/*
 * Reads the state of the hub tokens, saves one and forgets it. Saving and forgetting answer with a
 * bare object, so the new state takes another read.
 */
import { flag, oneOf, optional, text } from '../fields.ts';
import type { TokenState } from '../outside.ts';
import { gives, route } from '../route.ts';

/**
 * `fresh` is either `1` or left out; no other value is admitted.
 */
export const state = route('GET /api/settings/hf-token/state', {
  summary: 'Which tokens there are for the model hub, without showing them',
  query: { fresh: optional(oneOf('1')) },
  gives: gives<TokenState>(),
});

export const save = route('POST /api/settings/hf-token', {
  summary: 'Keep a token for the model hub',
  json: { token: text },
  gives: gives<object>(),
});

export const forget = route('DELETE /api/settings/hf-token', {
  summary: 'Forget the token',
  query: { also_clear_hf_cli: optional(flag) },
  gives: gives<object>(),
});
