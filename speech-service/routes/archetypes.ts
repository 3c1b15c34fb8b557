/*
 * Lists the ready-made voices, lets them be heard and turns one into a saved profile. Where a call
 * names a voice, `find` comes first, so an unknown id ends in a 404 before anything is spoken or
 * kept. A preview is taken from the prepared ones if it is there and is otherwise spoken during
 * the call. The handlers that prepare or drop previews wait for that work and then answer with the
 * state it left.
 */
import { join } from 'node:path';
import * as routes from '#shared/wire/routes/archetypes.ts';
import {
  type Archetype,
  archetypeCategories,
  findArchetype,
  nameOf,
  sampleOf,
  searchArchetypes,
} from '../gallery/archetypes.ts';
import { keepDesign, withoutSeed } from '../gallery/design.ts';
import { pageOf } from '../http/page.ts';
import { file } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { describePreviews, dropPreviews, preparedPreview, preparePreviews, speakPreview } from '../gallery/previews.ts';
import { say } from '../texts.ts';

function find({ params }: Pick<Call, 'params'>) {
  const archetype = findArchetype(params['id'] ?? '');
  if (!archetype) throw notFound(say('Voice not found'));
  return archetype;
}

function present(archetype: Archetype) {
  // Naming `parts` here keeps it out of `design`, and so out of the answer.
  const { parts: _, ...design } = withoutSeed(archetype);
  return { ...design, name: nameOf(archetype) };
}

export const archetypes = serve(routes, {
  list: async ({ query }) => {
    // The page is cut first, so only its own items go through `present`.
    const { items, ...place } = pageOf(await searchArchetypes(query), query);
    return { items: items.map(present), ...place };
  },

  categories: archetypeCategories,

  preview: async (call) => {
    const archetype = find(call);
    const prepared = preparedPreview(call.service, archetype.id);
    if (prepared) return file(prepared, 'audio/wav');
    const path = join(await call.folder(), 'preview.wav');
    await speakPreview(call.service, archetype, sampleOf(archetype), path, call.signal);
    return file(path, 'audio/wav');
  },

  use: async (call) => {
    const archetype = find(call);
    const { id, instruct, language, seed } = archetype;
    // A name of blanks counts as none: "  " is trimmed to nothing, and the archetype's own name
    // steps in.
    const design = { name: call.query.name?.trim() || nameOf(archetype), instruct, language, seed };
    const profile = await keepDesign(call.service, `archetype:${id}`, design);
    return { profile_id: profile.id, name: profile.name };
  },

  previews: ({ service }) => describePreviews(service),

  checkPreviews: async ({ service, signal }) => {
    // A choice that was never made counts as a no: nothing is prepared then, and the state is only
    // described.
    if (service.preferences.choices.voice_previews?.enabled) await preparePreviews(service, signal);
    return describePreviews(service);
  },

  keepPreviews: async ({ service, signal }, { enabled }) => {
    await (enabled ? preparePreviews(service, signal) : dropPreviews(service));
    return describePreviews(service);
  },
});
