/*
 * Declares the routes by which a test reads and sets the conditions of the service, or makes
 * something happen in it at once. A declaration ties method and path to the body and to the type
 * of the answer; what a call does isn't decided here.
 */
import { integer, list, number, oneOf, optional, record, text } from '#shared/wire/fields.ts';
import { gives, route } from '#shared/wire/route.ts';
import type { Conditions } from './conditions.ts';

export const state = route('GET /control', {
  summary: 'The conditions in force',
  gives: gives<Conditions>(),
});

/**
 * The body is declared as a plain record, so this declaration doesn't check the names and types of
 * single conditions.
 */
export const order = route('PUT /control', {
  summary: 'Set conditions; the others go back to the usual',
  json: { conditions: record },
  gives: gives<Conditions>(),
});

export const freeze = route('POST /control/freeze', {
  summary: 'Answer nothing for a while',
  json: { ms: integer },
  gives: gives<object>(),
});

export const exit = route('POST /control/exit', {
  summary: 'End as a broken service does',
  json: { code: optional(integer), signal: optional(text), output: optional(list), afterMs: optional(number) },
  gives: gives<object>(),
});

export const announce = route('POST /control/announce', {
  summary: 'Tell of a change that did not happen',
  json: {
    kind: oneOf('profiles', 'generation_history', 'export_history', 'model_status', 'projects', 'dub_history'),
  },
  gives: gives<object>(),
});

/**
 * `answered` can be undefined, and JSON leaves such a key out, so a reader must expect an answer
 * without it.
 */
export const phone = route('POST /control/phone', {
  summary: 'Somebody phones; gives whether the agent talks with them',
  gives: gives<{ answered: boolean | undefined }>(),
});

export const cut = route('POST /control/cut', {
  summary: 'Cut every open connection',
  gives: gives<object>(),
});
