/*
 * Declares the one search for pictures of a voice; its name may be left out, so callers can send
 * none.
 */
import { optional, text } from '../fields.ts';
import type { FoundPictures } from '../gallery.ts';
import { gives, route } from '../route.ts';

export const search = route('GET /profile-images/search', {
  summary: 'Pictures for a voice: colours painted here, others each time, since this service never asks the network',
  guests: true,
  query: { name: optional(text) },
  gives: gives<FoundPictures>(),
});
