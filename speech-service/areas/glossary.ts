import { randomUUID } from 'node:crypto';
import { optional, text } from '../http/fields.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

interface KeptTerm {
  id: string;
  source: string;
  target: string;
  note: string;
}

const FILE = 'glossary.json';
const term = { source: text, target: text, note: optional(text) };

const dubOf = ({ service, params }: Call) => service.dubs.require(params['id']);

const change = (call: Call, edit: (terms: KeptTerm[]) => KeptTerm[]) =>
  dubOf(call).change<KeptTerm[]>(FILE, (terms = []) => edit(terms));

export const glossary = [
  route(
    'GET /glossary/{id}',
    'The terms of a dub that have a translation of their own',
    (call) => dubOf(call).read<KeptTerm[]>(FILE) ?? [],
  ),

  jsonRoute('POST /glossary/{id}', 'Add a term', term, async (call, { note = '', ...words }) => {
    const added = { id: randomUUID(), ...words, note };
    await change(call, (terms) => [...terms, added]);
    return added;
  }),

  jsonRoute('PUT /glossary/{id}/{term}', 'Change a term', term, async (call, { note = '', ...words }) => {
    const changed = { id: call.params['term'] ?? '', ...words, note };
    await change(call, (terms) => {
      if (!terms.some(({ id }) => id === changed.id)) throw notFound('Term');
      return terms.map((other) => (other.id === changed.id ? changed : other));
    });
    return changed;
  }),

  route('DELETE /glossary/{id}/{term}', 'Remove a term', async (call) => {
    await change(call, (terms) => terms.filter(({ id }) => id !== call.params['term']));
    return {};
  }),
];
