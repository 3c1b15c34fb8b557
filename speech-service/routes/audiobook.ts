/*
 * Brings a book from its import to a started rendering. The workshop's `planBook` cuts the text
 * into chapters: `plan` merely measures them, while `preview` and `render` hand them to
 * `readChapters` with the rest of the wish before they go on.
 */
import * as routes from '#shared/wire/routes/audiobook.ts';
import { importBook } from '../documents/import-book.ts';
import { serve } from '../http/serve.ts';
import { storeCover } from '../narration/covers.ts';
import { previewChapter } from '../narration/preview.ts';
import { listUnfinished, resumeBook, startBook } from '../narration/start.ts';
import { readBinding, readChapters } from '../narration/wish.ts';

export const audiobook = serve(routes, {
  unpack: ({ service, signal }, { file }) => importBook(service, file, signal),

  plan: async ({ service, signal }, { text }) => {
    // Planned without a lexicon, as the request brings only text. Spans of 120 and 30 characters
    // add up to a `char_count` of 150.
    const plans = await service.workshop.run('planBook', { text, lexicon: {} }, signal);
    return {
      chapters: plans.map(({ title, spans }) => ({
        title,
        char_count: spans.reduce((sum, span) => sum + span.text.length, 0),
      })),
    };
  },

  preview: async (call, { text, lexicon = {}, chapter_index, ...wish }) => {
    const plans = await call.service.workshop.run('planBook', { text, lexicon }, call.signal);
    return previewChapter(call, await readChapters(call.service, plans, wish), chapter_index);
  },

  storeCover: async ({ service, signal }, { cover }) => ({ path: await storeCover(service, cover, signal) }),

  render: async (call, { text, lexicon = {}, ...wish }) => {
    const { service, signal } = call;
    // Read ahead of the planning, so that a binding that is refused costs the workshop no work;
    // the title is taken from it too.
    const binding = readBinding(service, wish);
    const plans = await service.workshop.run('planBook', { text, lexicon }, signal);
    const title = binding.details.title ?? '';
    return startBook(call, { type: 'audiobook', title, ...(await readChapters(service, plans, wish)), binding });
  },

  resume: (call) => resumeBook(call, call.params.id),

  unfinished: ({ service }) => ({ jobs: listUnfinished(service) }),
});
