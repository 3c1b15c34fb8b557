/*
 * Declares the requests for words whose pronunciation is taught: list, teach, switch, forget, try
 * out, and carry to and from a file. Most of them take the same optional voice, which decides
 * whose words are meant.
 */
import { flag, list, oneOf, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';
import { type ImportedWords, type SpokenText, type TaughtWord, WORD_TYPES } from '../taught-words.ts';

/**
 * Spread into bodies and used as a query alike, so the voice has the same name everywhere. Left
 * out, the words for every voice are meant.
 */
const ofVoice = { profile_id: optional(text) };

export const words = route('GET /pronunciation', {
  summary: 'The taught words: those for every voice, or those of one',
  query: ofVoice,
  gives: gives<TaughtWord[]>(),
});

/**
 * The allowed types come from WORD_TYPES, so a type added there is accepted here without a change.
 */
export const teach = route('POST /pronunciation', {
  summary: 'Teach a word',
  json: {
    term: text,
    replacement: text,
    type: optional(oneOf(...WORD_TYPES)),
    language: optional(text),
    enabled: optional(flag),
    ...ofVoice,
  },
  gives: gives<TaughtWord>(),
});

/**
 * The switch is the one thing that can be changed; another replacement means forgetting the word
 * and teaching it anew.
 */
export const enable = route('PUT /pronunciation/{id}', {
  summary: 'Switch a taught word on or off',
  json: { enabled: flag },
  gives: gives<TaughtWord>(),
});

export const forget = route('DELETE /pronunciation/{id}', { summary: 'Forget a taught word', gives: gives<object>() });

export const test = route('POST /pronunciation/test', {
  summary: 'How a text is said with the taught words',
  json: { text, language: optional(text), ...ofVoice },
  gives: gives<SpokenText>(),
});

/**
 * The entries come without their ids, which belong to the list here and would mean nothing in
 * another one.
 */
export const pack = route('GET /pronunciation/export', {
  summary: 'The taught words, for a file',
  query: ofVoice,
  gives: gives<{ entries: Omit<TaughtWord, 'id'>[] }>(),
});

/** The entries come as they stand in the file: the answer tells which of them is no word. */
export const unpack = route('POST /pronunciation/import', {
  summary: 'Teach the words of a file, besides those that are there or instead of them',
  json: { entries: list, replace: optional(flag), ...ofVoice },
  gives: gives<ImportedWords>(),
});
