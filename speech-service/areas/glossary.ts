/*
 * Keeps the terms of each dub, and can have a language model find more of them. Terms that
 * somebody typed and terms that were found share one list, and the auto mark tells them apart.
 * Edits are functions handed to the glossary's change, so they work on the list given to them
 * there and not on one read earlier. That matters most for the search, where the list may change
 * while the model is at work.
 */
import { randomUUID } from 'node:crypto';
import { countsFor } from '#shared/utils/glossary-language.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import type { FoundTerms, GlossaryTerm } from '#shared/wire/dubbing.ts';
import { list, optional, text } from '../http/fields.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { KeptTerm } from '../translation/glossary.ts';
import { findTerms, nameOf } from '../translation/find-terms.ts';

/**
 * Shared by adding and changing. Only adding takes a target_lang as well.
 */
const term = { source: text, target: text, note: optional(text) };

/**
 * Segments without a text string are skipped, not refused: { text: 'a' }, 5 and { text: 3 }
 * together give just 'a'.
 */
const readTexts = (segments: readonly unknown[]) =>
  segments.flatMap((line) => (isRecord(line) && typeof line['text'] === 'string' ? [line['text']] : []));

const glossaryOf = ({ service, params }: Call) => service.dubs.require(params['id']).glossary;

export const glossary = [
  route(
    'GET /glossary/{id}',
    { summary: 'The terms of a dub that have a translation of their own', guests: true },
    (call): GlossaryTerm[] => glossaryOf(call).value,
  ),

  jsonRoute(
    'POST /glossary/{id}',
    { summary: 'Add a term', guests: true },
    { ...term, target_lang: optional(text) },
    async (call, { note = '', target_lang: code, ...words }): Promise<GlossaryTerm> => {
      // Without a code the target_lang key is left out altogether, not stored as undefined.
      const added = { id: randomUUID(), ...words, note, ...(code && { target_lang: code }) };
      // Somebody's own word comes before one that was found.
      const outdone = (term: KeptTerm) =>
        term.auto && nameOf(term) === nameOf(added) && (!code || countsFor(term, code));
      // Only found terms give way; a typed term of the same name stays beside the new one. With a
      // code, a found term of that name goes only if it counts for that language; without a code
      // it goes whatever its language.
      await glossaryOf(call).change((terms) => [...terms.filter((term) => !outdone(term)), added]);
      return added;
    },
  ),

  jsonRoute(
    'PUT /glossary/{id}/{term}',
    { summary: 'Change a term', guests: true },
    term,
    async (call, { note = '', ...words }): Promise<GlossaryTerm> => {
      // Built without the auto mark, so a found term that somebody edits becomes their own and is
      // no longer displaced by a later addition.
      let changed: KeptTerm = { id: call.params['term'] ?? '', ...words, note };
      await glossaryOf(call).change((terms) => {
        // Looked up inside the change, so the check and the replacement see the same list.
        const before = terms.find(({ id }) => id === changed.id);
        if (!before) throw notFound('Term');
        // The request has no field for the language, so it is carried over; otherwise an edit
        // would strip it from the term.
        if (before.target_lang) changed = { ...changed, target_lang: before.target_lang };
        // Replaced in place, so the term keeps its position in the list.
        return terms.map((other) => (other === before ? changed : other));
      });
      return changed;
    },
  ),

  jsonRoute(
    'POST /glossary/{id}/auto-extract',
    { summary: 'Have names and recurring terms found in the lines', guests: true },
    { source_lang: text, target_lang: text, segments: list },
    async (call, { source_lang: source, target_lang: target, segments }): Promise<FoundTerms> => {
      const { languageModels, activity } = call.service;
      // Asked before anything else, so no search starts without a model to do it.
      if (!languageModels.can('cinematic_translation'))
        throw new Refusal(409, 'This needs a language model. Connect one in the settings');
      const settledIn = (terms: readonly KeptTerm[]) => terms.filter((term) => countsFor(term, target));
      // Handed to the search as what is settled already, limited to terms that count for the
      // target language.
      const known = settledIn(glossaryOf(call).value);
      const found = await activity.during('translate', () =>
        findTerms(languageModels, readTexts(segments), { source, target, known }, call.signal),
      );
      // An empty list is not a failure: it passes here and ends with inserted at 0.
      if (!found) throw new Refusal(502, 'The language model did not answer as it should. Try again');
      let inserted = 0;
      await glossaryOf(call).change((terms) => {
        // Somebody may have added one of them meanwhile.
        const settled = new Set(settledIn(terms).map((term) => nameOf(term)));
        const added = found.filter((term) => !settled.has(nameOf(term)));
        // With five terms found and two of them settled by now, this is 3. It is set inside the
        // change because the number is known only there.
        inserted = added.length;
        const facts = { note: '', auto: true, target_lang: target };
        // The facts are spread last and win over fields of the same name in a found term. Their
        // auto mark lets a typed term displace them later.
        return [...terms, ...added.map((term) => ({ id: randomUUID(), ...term, ...facts }))];
      });
      // Read again after the change. These are all terms of the dub, in other languages too, while
      // inserted counts only the new ones.
      return { terms: glossaryOf(call).value, inserted };
    },
  ),

  route('DELETE /glossary/{id}/{term}', { summary: 'Remove a term', guests: true }, async (call) => {
    // An id that is not in the list changes nothing and gets the same empty answer.
    await glossaryOf(call).change((terms) => terms.filter(({ id }) => id !== call.params['term']));
    return {};
  }),
];
