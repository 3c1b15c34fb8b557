/*
 * Describes how ready-made voices are found, heard and saved, and how their previews are kept.
 * Each row is plain data: the verb and path, the fields that are read and the type of the answer,
 * from which the types for caller and handler are derived. Guests may call all of it but
 * `keepPreviews`.
 */
import { flag, optional, text } from '../fields.ts';
import type { ArchetypeCategory, ArchetypeVoice, KeptVoice } from '../gallery.ts';
import { type ListPage, pagePlace } from '../list-page.ts';
import { type Bytes, gives, route } from '../route.ts';
import type { VoicePreviewStatus } from '../voices.ts';

/**
 * A filter that doesn't fit its field counts as left out, so a bad value widens the search and
 * doesn't fail it.
 */
export const list = route('GET /archetypes', {
  summary: 'Ready-made designed voices that fit the filters',
  guests: true,
  query: {
    q: optional(text),
    use_case: optional(text),
    featured: optional(flag),
    gender: optional(text),
    age: optional(text),
    pitch: optional(text),
    accent: optional(text),
    whisper: optional(flag),
    lang: optional(text),
    ...pagePlace,
  },
  gives: gives<ListPage<ArchetypeVoice>>(),
});

export const categories = route('GET /archetypes/categories', {
  summary: 'What ready-made voices are good for',
  guests: true,
  gives: gives<ArchetypeCategory[]>(),
});

export const preview = route('GET /archetypes/{id}/preview', {
  summary: 'Hear a ready-made voice',
  guests: true,
  query: { local: optional(flag) },
  gives: gives<Bytes>(),
});

/**
 * The name goes into the query, so this POST has no body and gets no content type.
 */
export const use = route('POST /archetypes/{id}/use', {
  summary: 'Save a ready-made voice as one of the own',
  guests: true,
  query: { name: optional(text) },
  gives: gives<KeptVoice>(),
});

export const previews = route('GET /archetypes/previews/status', {
  summary: 'How many voices have a preview made in advance',
  guests: true,
  gives: gives<VoicePreviewStatus>(),
});

export const checkPreviews = route('POST /archetypes/previews/check', {
  summary: 'Make the previews that are missing',
  guests: true,
  gives: gives<VoicePreviewStatus>(),
});

/**
 * Without `guests`, other devices can't switch previews on or off, though they may have missing
 * ones made through `checkPreviews`. `enabled` has to be given.
 */
export const keepPreviews = route('PUT /archetypes/previews', {
  summary: 'Keep previews, or do without',
  json: { enabled: flag },
  gives: gives<VoicePreviewStatus>(),
});
