/*
 * Describes a queue of films to be dubbed. `enqueue` answers with an id, and the routes that act
 * on a single film take an id in their path. Guests may call each of them.
 */
import type { BatchJob } from '../batch.ts';
import { flag, integer, oneOf, optional, text, upload } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';

/**
 * A `status` other than these three words counts as left out and isn't an error.
 */
export const list = route('GET /batch/jobs', {
  summary: 'The films that were given to the queue',
  guests: true,
  query: { status: optional(oneOf('active', 'done', 'retryable')), limit: optional(integer) },
  gives: gives<BatchJob[]>(),
});

export const enqueue = route('POST /batch/enqueue', {
  summary: 'Have a film dubbed into several languages when its turn comes',
  guests: true,
  /** `langs`: their codes, with commas between them. */
  form: { video: upload, langs: text, voice_id: optional(text), preserve_bg: optional(flag) },
  gives: gives<{ id: string }>(),
});

export const cancel = route('POST /batch/jobs/{id}/cancel', {
  summary: 'Stop the dub of a film',
  guests: true,
  gives: gives<object>(),
});

/**
 * `without` is one text with commas, not a list: 'de,fi' goes out as without=de%2Cfi. Both fields
 * are in the query, so there is no body.
 */
export const retry = route('POST /batch/jobs/{id}/retry', {
  summary:
    'Dub a film again that has failed or was cancelled; with voice_id in another voice, with without=de,fi not into these languages',
  guests: true,
  query: { voice_id: optional(text), without: optional(text) },
  gives: gives<object>(),
});

export const remove = route('DELETE /batch/jobs/{id}', {
  summary: 'Remove a film with its dubs',
  guests: true,
  gives: gives<object>(),
});

/**
 * One film can have a dub for each of its languages, so the id alone doesn't name a file.
 */
export const download = route('GET /batch/download/{id}/{lang}', {
  summary: 'A finished dub',
  guests: true,
  gives: gives<Bytes>(),
});
