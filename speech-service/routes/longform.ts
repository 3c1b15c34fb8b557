/*
 * Lists and forgets finished books, removes imported ones and starts the rendering of a new one.
 * Rendering reads the wish in steps, the binding before the chapters, and only then calls
 * startBook, so a wish that a reader refuses starts no job.
 */
import * as routes from '#shared/wire/routes/longform.ts';
import { serve } from '../http/serve.ts';
import { presentBook } from '../narration/finished.ts';
import { startBook } from '../narration/start.ts';
import { readBinding, readChapters, readPlans } from '../narration/wish.ts';
import { notFound } from '../refusal.ts';
import { say } from '../texts.ts';

/**
 * Exactly 36 lowercase hex digits or hyphens, so an id with a slash or a dot never reaches
 * books.remove.
 */
const IMPORTED = /^[0-9a-f-]{36}$/;

export const longform = serve(routes, {
  finished: ({ service: { library } }) => ({ jobs: library.finished.map(presentBook) }),

  forget: async ({ service: { library }, params: { id } }) => {
    if (!library.finished.some(({ job_id }) => job_id === id)) throw notFound(say('Finished book not found'));
    await library.forgetFinished(id);
    return {};
  },

  removeImported: async ({ service, params: { id } }) => {
    if (!IMPORTED.test(id)) throw notFound(say('Imported book not found'));
    await service.library.books.remove(id);
    return {};
  },

  render: async (call, { chapters, ...wish }) => {
    const binding = readBinding(call.service, wish);
    const order = await readChapters(call.service, readPlans(chapters), wish);
    return startBook(call, { type: 'story', title: binding.details.title ?? '', ...order, binding });
  },
});
