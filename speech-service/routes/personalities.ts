import { join } from 'node:path';
import { addressOf } from '#shared/wire/request.ts';
import * as routes from '#shared/wire/routes/personalities.ts';
import { withoutSeed } from '../gallery/design.ts';
import { PERSONALITIES } from '../gallery/personalities.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { speakPreview } from '../gallery/previews.ts';
import { say, sayIn } from '../texts.ts';

export const personalities = serve(routes, {
  list: () =>
    PERSONALITIES.map((one) => ({
      ...withoutSeed(sayIn(one, 'name', 'description')),
      preview_url: addressOf(routes.preview, { path: { id: one.id } }),
    })),

  preview: async ({ service, params, folder, signal }) => {
    const found = PERSONALITIES.find(({ id }) => id === params.id);
    if (!found) throw notFound(say('Voice not found'));
    const path = join(await folder(), 'preview.wav');
    await speakPreview(service, found, found.script || undefined, path, signal);
    return file(path, 'audio/wav');
  },
});
