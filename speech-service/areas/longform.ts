/*
 * Looks after finished and imported books and starts the making of new ones. A render request is
 * read in steps: the binding first, then the plans and chapters, and both go to startBook, whose
 * result is the reply.
 */
import type { FinishedBooks } from '#shared/wire/narration.ts';
import { list } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { startBook } from '../narration/start.ts';
import { notFound } from '../refusal.ts';
import { binding, readBinding, readChapters, reading, readPlans } from '../narration/wish.ts';

/**
 * Exactly 36 characters of lower-case hex digits and hyphens, the length of a UUID in text. An id
 * with a slash or a dot, such as ../x, does not match.
 */
const IMPORTED = /^[0-9a-f-]{36}$/;

export const longform = [
  route(
    'GET /longform/jobs',
    { summary: 'Finished stories and audiobooks, newest first', guests: true },
    ({ service: { library } }): FinishedBooks => ({
      jobs: library.finished,
    }),
  ),

  route(
    'DELETE /longform/jobs/{id}',
    { summary: 'Forget a finished book; its file stays', guests: true },
    async ({ service, params }) => {
      const id = params['id'] ?? '';
      // Looked up in the list first, so an unknown id is told apart from one that was forgotten
      // just now.
      if (!service.library.finished.some(({ job_id }) => job_id === id)) throw notFound('Finished book');
      await service.library.forgetFinished(id);
      return {};
    },
  ),

  route(
    'DELETE /longform/imported/{id}',
    { summary: 'Remove the sound of a book that came in a bundle', guests: true },
    async ({ service, params }) => {
      const id = params['id'] ?? '';
      // Only the form of the id is checked here, not whether such a book exists.
      if (!IMPORTED.test(id)) throw notFound('Imported book');
      await service.library.books.remove(id);
      return {};
    },
  ),

  jsonRoute(
    'POST /longform/render',
    { summary: 'Make an audiobook of a story, for as long as the caller listens', guests: true },
    { chapters: list, ...reading, ...binding },
    (call, { chapters, ...wish }) => {
      // The wish is everything in the request but the chapters. Both readers get it whole and pick
      // out their own part.
      const bound = readBinding(call.service, wish);
      const order = readChapters(call.service, readPlans(chapters), wish);
      // The order is spread after type and title and would win over them on equal names; the
      // binding comes last and stands.
      return startBook(call, { type: 'story', title: bound.details.title ?? '', ...order, binding: bound });
    },
  ),
];
