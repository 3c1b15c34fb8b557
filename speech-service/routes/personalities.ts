/*
 * Lists the ready-made voices and speaks a preview of each on request. Both routes pass a voice
 * through inOwnWords first, so the language in the list matches the one that is heard. The list
 * gives each voice a preview address, and the preview route finds the voice again by the id in it.
 */
import { join } from 'node:path';
import { PAGE_LANGUAGE_QUERY } from '#shared/wire/page-language.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as routes from '#shared/wire/routes/personalities.ts';
import { speaks } from '../engines/catalogue.ts';
import { withoutSeed } from '../gallery/design.ts';
import { PERSONALITIES, type Personality } from '../gallery/personalities.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { speakPreview } from '../gallery/previews.ts';
import type { Service } from '../service.ts';
import { callersLanguage } from '../studio/callers-language.ts';
import { languageInUse, say, sayIn } from '../texts.ts';

/** A demo speaks the language of whoever asks, where the engine can. */
function inOwnWords({ activeEngine }: Service, one: Personality): Personality {
  const own = callersLanguage();
  // Three things have to hold: the voice is a demo, the caller's language is known and the active
  // engine speaks it. Script and language change together, since a translated script read in the
  // old language would sound wrong.
  return one.is_demo && own && speaks(activeEngine, own) ? { ...sayIn(one, 'script'), language: own.name } : one;
}

export const personalities = serve(routes, {
  list: ({ service }) =>
    PERSONALITIES.map((one) => ({
      ...withoutSeed(sayIn(inOwnWords(service, one), 'name', 'description')),
      preview_url: addressOf(routes.preview, {
        path: { id: one.id },
        query: { [PAGE_LANGUAGE_QUERY]: languageInUse() },
      }),
    })),

  preview: async ({ service, params, folder, signal }) => {
    const found = PERSONALITIES.find(({ id }) => id === params.id);
    if (!found) throw notFound(say('Voice not found'));
    // The preview is written to the folder of this call, so requests at the same time do not write
    // over each other.
    const path = join(await folder(), 'preview.wav');
    const demo = inOwnWords(service, found);
    // An empty script is passed as undefined, so speakPreview sees no text instead of an empty
    // one.
    await speakPreview(service, demo, demo.script || undefined, path, signal);
    return file(path, 'audio/wav');
  },
});
