/*
 * Shows the built-in shared voices, speaks previews of them and turns one into a saved profile.
 * Everything is read from the fixed lists SHARED and PACKS; preview and use both get their voice
 * through find, which refuses an unknown id. What leaves in the list goes through present first.
 */
import { join } from 'node:path';
import type { CommunityItem } from '#shared/wire/gallery.ts';
import * as routes from '#shared/wire/routes/community.ts';
import { PACKS, SHARED, type Shared } from '../gallery/community.ts';
import { keepDesign, keepRecording, withoutSeed } from '../gallery/design.ts';
import { pageOf } from '../http/page.ts';
import { file } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { notFound, Refusal } from '../refusal.ts';
import { speakPreview } from '../gallery/previews.ts';
import { say, sayIn, sayPhrase } from '../texts.ts';

/** The terms under which everything here was made for this service. */
const CREDIT: Partial<CommunityItem> = { author: 'Ondrelle', license: 'CC0-1.0', _source_repo: 'built-in' };

/**
 * The credit is spread after the item and so wins over fields of the same name. A voice with
 * ref_text shows that text and hides its instruct; one without shows its instruct instead.
 */
const present = ({ ref_text, instruct, ...item }: Shared): CommunityItem => ({
  ...withoutSeed(sayIn(item, 'name')),
  ...CREDIT,
  audio: ref_text ? { ref_text } : undefined,
  instruct: ref_text ? undefined : instruct,
});

function find({ params }: Call) {
  const item = SHARED.find(({ id }) => id === params['id']);
  if (!item) throw notFound(say('Voice not found'));
  return item;
}

export const community = serve(routes, {
  list: ({ query }) => {
    // A filter that is missing or empty fits everything, and a voice must pass both.
    const fits = (wanted: string | undefined, value: string) => !wanted || wanted === value;
    const found = SHARED.filter(({ pack, language }) => fits(query.pack, pack) && fits(query.lang, language));
    const { items, ...place } = pageOf(found, query);
    // Pack counts and languages below come from SHARED and not from what was found, so that
    // choosing one filter does not make the other choices vanish.
    return {
      items: items.map(present),
      ...place,
      packs: PACKS.map((pack) => ({
        ...sayIn(pack, 'name', 'description'),
        count: SHARED.filter((item) => item.pack === pack.id).length,
      })),
      languages: [...new Set(SHARED.map(({ language }) => language))].toSorted(),
    };
  },

  preview: async (call) => {
    const item = find(call);
    const path = join(await call.folder(), 'preview.wav');
    await speakPreview(call.service, item, item.ref_text, path, call.signal);
    return file(path, 'audio/wav');
  },

  use: async (call) => {
    const { id, ref_text, name, instruct, language, seed } = find(call);
    // A name of nothing but spaces is trimmed to an empty one and falls back to the voice's own
    // name.
    const design = { name: call.query.name?.trim() || sayPhrase(name), instruct, language, seed };
    const origin = `community:${id}`;
    // The ref_text decides the kind of profile: with it a recording is kept, without it only the
    // design.
    const profile = await (ref_text
      ? keepRecording(call, origin, design, ref_text)
      : keepDesign(call.service, origin, design));
    return { profile_id: profile.id, name: profile.name };
  },

  submitAddress: ({ service }) => {
    const url = service.conditions.submitUrl;
    if (url) return { url };
    throw new Refusal(
      409,
      say('This speech backend knows no community to share a voice with. Export the voice and send its file.'),
    );
  },
});
