/*
 * Offers a fixed list of manners of speaking and speaks a sample of one on request. The
 * preview_url of each entry leads to the second route, which searches the same list. The client
 * gets the entries without their seed, while the preview is spoken from the full one.
 */
import { join } from 'node:path';
import type { PersonalityPreset } from '#shared/wire/gallery.ts';
import { withoutSeed } from '../gallery/design.ts';
import { PERSONALITIES } from '../gallery/personalities.ts';
import { file } from '../http/reply.ts';
import { route } from '../http/route.ts';
import { notFound } from '../refusal.ts';
import { speakPreview } from '../gallery/previews.ts';

export const personalities = [
  route('GET /personalities', { summary: 'Manners of speaking to start a design from', guests: true }, () =>
    PERSONALITIES.map((one): PersonalityPreset => ({
      ...withoutSeed(one),
      preview_url: `/personalities/${one.id}/preview`,
    })),
  ),

  route(
    'GET /personalities/{id}/preview',
    { summary: 'Hear a manner of speaking', guests: true },
    async ({ service, params, folder, signal }) => {
      const found = PERSONALITIES.find(({ id }) => id === params['id']);
      if (!found) throw notFound('Voice');
      // The sample goes to the folder of this call and is spoken anew for each request.
      const path = join(await folder(), 'preview.wav');
      // An empty script is passed on as undefined, the same as a missing one. The wait is needed
      // because the reply reads the file.
      await speakPreview(service, found, found.script || undefined, path, signal);
      return file(path, 'audio/wav');
    },
  ),
];
