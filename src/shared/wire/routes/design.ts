/*
 * One route that turns a description in words into the details of a voice.
 */
import { text } from '../fields.ts';
import type { ReadDescription } from '../gallery.ts';
import { gives, route } from '../route.ts';

export const describe = route('POST /design/describe', {
  summary: 'The details of a voice that a description tells',
  guests: true,
  json: { description: text },
  gives: gives<ReadDescription>(),
});
