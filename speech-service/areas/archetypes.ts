/*
 * Serves the ready-made voices over HTTP: callers page through them, hear one or save one as a
 * profile, and the previews made in advance are counted, completed or dropped. Both routes that
 * name a voice look it up with `find`, so an unknown id ends the same way in each. Hearing a voice
 * prefers the prepared file and speaks a new one only when there is none. The routes that change
 * previews answer with their state after the work.
 */
import { join } from 'node:path';
import type { ListPage } from '#shared/wire/list-page.ts';
import type { ArchetypeVoice, KeptVoice } from '#shared/wire/gallery.ts';
import { archetypeCategories, findArchetype, sampleOf, searchArchetypes } from '../gallery/archetypes.ts';
import { keepDesign, withoutSeed } from '../gallery/design.ts';
import { flag } from '../http/fields.ts';
import { pageOf } from '../http/page.ts';
import { file } from '../http/reply.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';
import { describePreviews, dropPreviews, preparedPreview, preparePreviews, speakPreview } from '../gallery/previews.ts';

function find({ params }: Call) {
  const archetype = findArchetype(params['id'] ?? '');
  if (!archetype) throw notFound('Voice');
  return archetype;
}

export const archetypes = [
  route(
    'GET /archetypes',
    { summary: 'Ready-made designed voices that fit the filters', guests: true },
    ({ query }): ListPage<ArchetypeVoice> => {
      // `place` is whatever else `pageOf` gives beside the items. It goes out unchanged, and only
      // the items pass through `withoutSeed`.
      const { items, ...place } = pageOf(searchArchetypes(query), query);
      return { items: items.map(withoutSeed), ...place };
    },
  ),

  route(
    'GET /archetypes/categories',
    { summary: 'What ready-made voices are good for', guests: true },
    archetypeCategories,
  ),

  route('GET /archetypes/{id}/preview', { summary: 'Hear a ready-made voice', guests: true }, async (call) => {
    const archetype = find(call);
    const prepared = preparedPreview(call.service, archetype.id);
    if (prepared) return file(prepared, 'audio/wav');
    // The freshly spoken sound goes into the folder of this call, and the file is sent only after
    // `speakPreview` has finished writing it.
    const path = join(await call.folder(), 'preview.wav');
    await speakPreview(call.service, archetype, sampleOf(archetype), path, call.signal);
    return file(path, 'audio/wav');
  }),

  route(
    'POST /archetypes/{id}/use',
    { summary: 'Save a ready-made voice as one of the own', guests: true },
    async (call): Promise<KeptVoice> => {
      const { id, name, instruct, language, seed } = find(call);
      // With `||` a name of nothing but blanks, which `trim` makes empty, also falls back to the
      // name of the ready-made voice; `??` would keep the empty one.
      const design = { name: call.query.get('name')?.trim() || name, instruct, language, seed };
      const profile = await keepDesign(call.service, `archetype:${id}`, design);
      return { profile_id: profile.id, name: profile.name };
    },
  ),

  route(
    'GET /archetypes/previews/status',
    { summary: 'How many voices have a preview made in advance', guests: true },
    ({ service }) => describePreviews(service),
  ),
  route(
    'POST /archetypes/previews/check',
    { summary: 'Make the previews that are missing', guests: true },
    async ({ service, signal }) => {
      // With the preference off or never set nothing is made, and the caller just learns the
      // present state.
      if (service.preferences.choices.voice_previews?.enabled) await preparePreviews(service, signal);
      return describePreviews(service);
    },
  ),
  jsonRoute(
    'PUT /archetypes/previews',
    'Keep previews, or do without',
    { enabled: flag },
    async (call, { enabled }) => {
      // Awaited before the description below, so that the answer already counts what was made or
      // dropped.
      await (enabled ? preparePreviews(call.service, call.signal) : dropPreviews(call.service));
      return describePreviews(call.service);
    },
  ),
];
