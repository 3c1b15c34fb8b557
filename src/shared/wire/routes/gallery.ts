/*
 * Routes for the user's recordings: they are added from a file or from a film on the web, heard,
 * made into voices and removed. Both ways of adding answer with an `ImportedVoice`, and its
 * recording is what the `{id}` in the later paths stands for.
 */
import { number, optional, text, upload } from '../fields.ts';
import type { FoundFilms, ImportedVoice, KeptVoice } from '../gallery.ts';
import { type Bytes, gives, route } from '../route.ts';

export const list = route('GET /gallery/voices', {
  summary: "The user's own recordings, newest first",
  guests: true,
  gives: gives<ImportedVoice[]>(),
});

export const add = route('POST /gallery/upload', {
  summary: 'Add the sound of a recording or film',
  guests: true,
  form: {
    audio: upload,
    name: optional(text),
    category: optional(text),
    character: optional(text),
    description: optional(text),
  },
  gives: gives<ImportedVoice>(),
});

export const preview = route('GET /gallery/voices/{id}/preview', {
  summary: 'Hear a recording',
  guests: true,
  gives: gives<Bytes>(),
});

/**
 * The name travels in the query, not in a body, and may be left out.
 */
export const saveAsVoice = route('POST /gallery/voices/{id}/save-as-profile', {
  summary: 'Make a voice of a recording',
  guests: true,
  query: { profile_name: optional(text) },
  gives: gives<KeptVoice>(),
});

export const remove = route('DELETE /gallery/voices/{id}', {
  summary: 'Remove a recording; voices made of it stay',
  guests: true,
  gives: gives<object>(),
});

/**
 * The inner `query` is the name of the parameter that holds the words to look for.
 */
export const searchFilms = route('POST /gallery/search/youtube', {
  summary: 'Look for films on the web',
  guests: true,
  query: { query: text, category: optional(text), max_results: optional(number) },
  gives: gives<FoundFilms>(),
});

/**
 * Without the `guests` mark that the search has. The character is called `character_name` here but
 * `character` in `add`, so the two sets of fields cannot be swapped.
 */
export const addFromWeb = route('POST /gallery/download', {
  summary: 'Add a stretch of a film on the web',
  query: {
    video_url: text,
    start_time: optional(number),
    duration: optional(number),
    character_name: optional(text),
    category: optional(text),
    description: optional(text),
  },
  gives: gives<ImportedVoice>(),
});
