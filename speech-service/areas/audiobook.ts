/*
 * Takes a manuscript from import to finished audiobook: its text is read from an upload, split
 * into chapters, tried out one chapter at a time and then made as a whole. Plan, preview and book
 * all have the workshop run `planBook`; the latter two pass its plans through `readChapters`
 * together with the wishes for the reading. A book that was cut off can be listed and resumed by
 * its id.
 */
import type { ImportedBook, InterruptedRenderJobs, PlannedChapters, StoredCover } from '#shared/wire/narration.ts';
import { importBook } from '../documents/import-book.ts';
import { integer, optional, record, text, upload } from '../http/fields.ts';
import { formRoute, jsonRoute, route } from '../http/route.ts';
import { storeCover } from '../narration/covers.ts';
import { previewChapter } from '../narration/preview.ts';
import { listUnfinished, resumeBook, startBook } from '../narration/start.ts';
import { binding, readBinding, readChapters, reading } from '../narration/wish.ts';

/**
 * Shared by the preview and the book, so that both accept the same text and lexicon.
 */
const manuscript = { text, lexicon: optional(record) };

export const audiobook = [
  formRoute(
    'POST /audiobook/import',
    { summary: 'The text of a book', guests: true },
    { file: upload },
    ({ service, signal }, { file }): Promise<ImportedBook> => importBook(service, file, signal),
  ),

  jsonRoute(
    'POST /audiobook/plan',
    { summary: 'The chapters of a manuscript', guests: true },
    { text, default_voice: optional(text) },
    async ({ service, signal }, wish): Promise<PlannedChapters> => {
      // Planned with an empty lexicon, since this route takes none; the lengths below are those of
      // the text without a caller's replacements.
      const plans = await service.workshop.run('planBook', { text: wish.text, lexicon: {} }, signal);
      // The length of a chapter is the sum of its spans: "Hello" and "you" give 8. The title is
      // not counted, and a chapter without spans has 0.
      return {
        chapters: plans.map(({ title, spans }) => ({
          title,
          char_count: spans.reduce((sum, span) => sum + span.text.length, 0),
        })),
      };
    },
  ),

  jsonRoute(
    'POST /audiobook/preview',
    { summary: 'Speak one chapter of a manuscript', guests: true },
    { ...manuscript, ...reading, chapter_index: integer },
    async (call, { text: said, lexicon = {}, chapter_index, ...wish }) => {
      // `text` is renamed to `said` because the field reader already has that name here. What
      // remains in `wish` are the fields of `reading`.
      const plans = await call.service.workshop.run('planBook', { text: said, lexicon }, call.signal);
      // All chapters are read, and `previewChapter` picks the one at `chapter_index`.
      return previewChapter(call, readChapters(call.service, plans, wish), chapter_index);
    },
  ),

  formRoute(
    'POST /audiobook/cover',
    { summary: 'Keep a picture for the cover of a book', guests: true },
    { cover: upload },
    async ({ service, signal }, { cover }): Promise<StoredCover> => ({
      path: await storeCover(service, cover, signal),
    }),
  ),

  jsonRoute(
    'POST /audiobook',
    { summary: 'Make an audiobook of a manuscript, for as long as the caller listens', guests: true },
    { ...manuscript, ...reading, ...binding },
    async (call, { text: said, lexicon = {}, ...wish }) => {
      const { service, signal } = call;
      // Read before the planning, so that details which are refused here cost no work on the text.
      const bound = readBinding(service, wish);
      const plans = await service.workshop.run('planBook', { text: said, lexicon }, signal);
      // A book without a title in its details starts with an empty one.
      const title = bound.details.title ?? '';
      return startBook(call, { type: 'audiobook', title, ...readChapters(service, plans, wish), binding: bound });
    },
  ),

  route('POST /audiobook/resume/{id}', { summary: 'Go on with a book that was cut off', guests: true }, resumeBook),
  route(
    'GET /audiobook/jobs',
    { summary: 'Books that were cut off', guests: true },
    ({ service }): InterruptedRenderJobs => ({
      jobs: listUnfinished(service),
    }),
  ),
];
