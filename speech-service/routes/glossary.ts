/*
 * Keeps the terms of a dub, entered by hand or found by a language model. Each change is computed
 * from the list as it stands at the moment of storing, because a search can take long and others
 * may edit meanwhile. Terms found by the model are marked auto, and they give way to a word
 * entered by hand.
 */
import { randomUUID } from 'node:crypto';
import { countsFor } from '#shared/utils/glossary-language.ts';
import * as routes from '#shared/wire/routes/glossary.ts';
import { serve } from '../http/serve.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { say } from '../texts.ts';
import type { KeptTerm } from '../translation/glossary.ts';
import { findTerms, nameOf } from '../translation/find-terms.ts';

interface GlossaryCall {
  service: Service;
  params: { id: string };
}

/**
 * Looked up anew at each use, so that the list read after a change holds that change.
 */
const glossaryOf = ({ service, params }: GlossaryCall) => service.dubs.require(params.id).glossary;

export const glossary = serve(routes, {
  list: (call) => glossaryOf(call).value,

  add: async (call, { note = '', target_lang: code, ...words }) => {
    // Without a language the field is left out altogether, not stored as empty.
    const added = { id: randomUUID(), ...words, note, ...(code && { target_lang: code }) };
    // Somebody's own word comes before one that was found.
    const outdone = (term: KeptTerm) => term.auto && nameOf(term) === nameOf(added) && (!code || countsFor(term, code));
    // Only auto terms of the same name leave, and if a language was sent, only those that count
    // for it. An equal term entered by hand stays, so the list may then hold both.
    await glossaryOf(call).change((terms) => [...terms.filter((term) => !outdone(term)), added]);
    return added;
  },

  change: async (call, { note = '', ...words }) => {
    // Completed inside the change below, where the stored term is known, so that the answer equals
    // what is stored.
    let changed: KeptTerm = { id: call.params.term, ...words, note };
    await glossaryOf(call).change((terms) => {
      const before = terms.find(({ id }) => id === changed.id);
      if (!before) throw notFound(say('Term not found'));
      // The language is the one thing carried over from the former term. An auto mark is not, so a
      // later add does not push the edited term out on that account.
      if (before.target_lang) changed = { ...changed, target_lang: before.target_lang };
      // The term keeps its place in the list.
      return terms.map((other) => (other === before ? changed : other));
    });
    return changed;
  },

  find: async (call, { source_lang: source, target_lang: target, segments }) => {
    const { languageModels, activity } = call.service;
    if (!languageModels.can('cinematic_translation'))
      throw new Refusal(409, say('This needs a language model. Connect one in the settings'));
    const settledIn = (terms: readonly KeptTerm[]) => terms.filter((term) => countsFor(term, target));
    // The model is told the terms that already count for this language. This is a first look only;
    // the list is compared again before storing.
    const known = settledIn(glossaryOf(call).value);
    const texts = segments.map(({ text }) => text);
    const found = await activity.during('glossary', () =>
      findTerms(languageModels, texts, { source: codeOfNamed(source), target, known }, call.signal),
    );
    // A failed answer is refused here, before anything is stored. An empty list is a good answer
    // and inserts nothing.
    if (!found) throw new Refusal(502, say('The language model did not answer as it should. Try again'));
    let inserted = 0;
    await glossaryOf(call).change((terms) => {
      // Somebody may have added one of them meanwhile.
      const settled = new Set(settledIn(terms).map((term) => nameOf(term)));
      // If three terms were found and one of them was added in the meantime, two are stored and
      // inserted is 2.
      const added = found.filter((term) => !settled.has(nameOf(term)));
      inserted = added.length;
      const facts = { note: '', auto: true, target_lang: target };
      // The common facts are spread last, so each found term is surely marked auto and bound to
      // the target language.
      return [...terms, ...added.map((term) => ({ id: randomUUID(), ...term, ...facts }))];
    });
    return { terms: glossaryOf(call).value, inserted };
  },

  remove: async (call) => {
    // An id that is not in the list removes nothing and still counts as success.
    await glossaryOf(call).change((terms) => terms.filter(({ id }) => id !== call.params.term));
    return {};
  },
});
