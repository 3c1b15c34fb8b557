/*
 * Passes the description from the request body to readDescription and answers with the details it
 * returns, adding nothing of its own.
 */
import type { ReadDescription } from '#shared/wire/gallery.ts';
import { readDescription } from '../speech/description.ts';
import { text } from '../http/fields.ts';
import { jsonRoute } from '../http/route.ts';

export const design = [
  jsonRoute(
    'POST /design/describe',
    { summary: 'The details of a voice that a description tells', guests: true },
    { description: text },
    (_, wish): ReadDescription => readDescription(wish.description),
  ),
];
