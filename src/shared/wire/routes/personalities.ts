/*
 * Lists manners of speaking and lets one be heard by its `{id}`.
 */
import { optional, text } from '../fields.ts';
import type { PersonalityPreset } from '../gallery.ts';
import { PAGE_LANGUAGE_QUERY } from '../page-language.ts';
import { type Bytes, gives, route } from '../route.ts';

export const list = route('GET /personalities', {
  summary: 'Manners of speaking to start a design from',
  guests: true,
  gives: gives<PersonalityPreset[]>(),
});

/**
 * The name of the query parameter comes from a shared constant, so it must not be written out here
 * by hand.
 */
export const preview = route('GET /personalities/{id}/preview', {
  summary: 'Hear a manner of speaking',
  guests: true,
  query: { [PAGE_LANGUAGE_QUERY]: optional(text) },
  gives: gives<Bytes>(),
});
