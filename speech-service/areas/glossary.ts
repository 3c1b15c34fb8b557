import { randomUUID } from 'node:crypto';
import type { Dub } from '../dubbing/dubs.ts';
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
const termsOf = (dub: Dub) => dub.read<KeptTerm[]>(FILE) ?? [];

export const glossary = [
  route('GET /glossary/{id}', 'The terms of a dub that have a translation of their own', (call) =>
    termsOf(dubOf(call)),
  ),

  jsonRoute('POST /glossary/{id}', 'Add a term', term, async (call, { note = '', ...words }) => {
    const dub = dubOf(call);
    const added = { id: randomUUID(), ...words, note };
    await dub.write(FILE, [...termsOf(dub), added]);
    return added;
  }),

  jsonRoute('PUT /glossary/{id}/{term}', 'Change a term', term, async (call, { note = '', ...words }) => {
    const dub = dubOf(call);
    const terms = termsOf(dub);
    const changed = { id: call.params['term'] ?? '', ...words, note };
    if (!terms.some(({ id }) => id === changed.id)) throw notFound('Term');
    await dub.write(
      FILE,
      terms.map((other) => (other.id === changed.id ? changed : other)),
    );
    return changed;
  }),

  route('DELETE /glossary/{id}/{term}', 'Remove a term', async (call) => {
    const dub = dubOf(call);
    await dub.write(
      FILE,
      termsOf(dub).filter(({ id }) => id !== call.params['term']),
    );
    return {};
  }),
];
