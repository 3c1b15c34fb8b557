/*
 * Describes the voices that people share: listing them, hearing one, saving it as one's own and
 * finding where to share another. Guests may call all of it.
 */
import { flag, oneOf, optional, text } from '../fields.ts';
import type { CommunityPage, KeptVoice, SubmitAddress } from '../gallery.ts';
import { pagePlace } from '../list-page.ts';
import { type Bytes, gives, route } from '../route.ts';

export const list = route('GET /community/items', {
  summary: 'Voices that people share, by pack and language',
  guests: true,
  query: { ...pagePlace, pack: optional(text), lang: optional(text) },
  gives: gives<CommunityPage>(),
});

/**
 * The answer is the sound itself and not JSON.
 */
export const preview = route('GET /community/items/{id}/preview', {
  summary: 'Hear a shared voice',
  guests: true,
  query: { local: optional(flag) },
  gives: gives<Bytes>(),
});

/**
 * Answers with a `KeptVoice`, as saving a ready-made voice does, so a page can treat both alike.
 */
export const use = route('POST /community/items/{id}/use', {
  summary: 'Save a shared voice as one of the own',
  guests: true,
  query: { name: optional(text) },
  gives: gives<KeptVoice>(),
});

export const submitAddress = route('GET /community/submit-url', {
  summary: 'Where a voice can be shared',
  guests: true,
  query: { type: optional(oneOf('preset', 'voice')) },
  gives: gives<SubmitAddress>(),
});
