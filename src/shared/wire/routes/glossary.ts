/*
 * Reads and edits the terms of one dub, whose `{id}` stands in each path, and has further terms
 * found in lines that the caller sends.
 */
import * as v from 'valibot';
import type { FoundTerms, GlossaryTerm } from '../dubbing.ts';
import { soundList, lenient, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

/**
 * A plain set of fields, not a finished schema, so that `add` can spread it and put `target_lang`
 * beside it.
 */
const term = { source: text, target: text, note: optional(text) };

export const list = route('GET /glossary/{id}', {
  summary: 'The terms of a dub that have a translation of their own',
  guests: true,
  gives: gives<GlossaryTerm[]>(),
});

export const add = route('POST /glossary/{id}', {
  summary: 'Add a term',
  guests: true,
  json: { ...term, target_lang: optional(text) },
  gives: gives<GlossaryTerm>(),
});

/**
 * `source` and `target` are required, so even a change to the note alone sends the whole term.
 */
export const change = route('PUT /glossary/{id}/{term}', {
  summary: 'Change a term',
  guests: true,
  json: term,
  gives: gives<GlossaryTerm>(),
});

export const find = route('POST /glossary/{id}/auto-extract', {
  summary: 'Have names and recurring terms found in the lines',
  guests: true,
  json: { source_lang: text, target_lang: text, segments: soundList(v.object({ id: lenient(text), text })) },
  gives: gives<FoundTerms>(),
});

export const remove = route('DELETE /glossary/{id}/{term}', {
  summary: 'Remove a term',
  guests: true,
  gives: gives<object>(),
});
