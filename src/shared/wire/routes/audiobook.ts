/*
 * Describes the way from a book to its sound: its text is read in, planned as chapters, tried out
 * by one chapter and then rendered. `preview` and `render` share the fields of the manuscript and
 * of the reading, so one chapter can be heard with the settings of the whole book. A render that
 * was cut off is listed by `unfinished` and taken up again by `resume`.
 */
import { binding, reading } from '../book-wish.ts';
import { integer, optional, text, textsByName, upload } from '../fields.ts';
import type {
  BookEvent,
  ChapterPreview,
  ImportedBook,
  InterruptedRenderJobs,
  PlannedChapters,
  StoredCover,
} from '../narration.ts';
import { type Events, gives, route } from '../route.ts';
import type { TaskBreak } from '../tasks.ts';

/** With the pronunciations of its words. */
const manuscript = { text, lexicon: optional(textsByName) };

export const unpack = route('POST /audiobook/import', {
  summary: 'The text of a book',
  guests: true,
  form: { file: upload },
  gives: gives<ImportedBook>(),
});

export const plan = route('POST /audiobook/plan', {
  summary: 'The chapters of a manuscript',
  guests: true,
  json: { text, default_voice: optional(text) },
  gives: gives<PlannedChapters>(),
});

/**
 * The whole manuscript is sent, not just the chapter; `chapter_index` picks the one to speak.
 */
export const preview = route('POST /audiobook/preview', {
  summary: 'Speak one chapter of a manuscript',
  guests: true,
  json: { ...manuscript, ...reading, chapter_index: integer },
  gives: gives<ChapterPreview>(),
});

export const storeCover = route('POST /audiobook/cover', {
  summary: 'Keep a picture for the cover of a book',
  guests: true,
  form: { cover: upload },
  gives: gives<StoredCover>(),
});

/**
 * The answer is a stream of events, and a listener has to expect a `TaskBreak` among them as well
 * as a `BookEvent`.
 */
export const render = route('POST /audiobook', {
  summary: 'Make an audiobook of a manuscript, for as long as the caller listens',
  guests: true,
  json: { ...manuscript, ...reading, ...binding },
  gives: gives<Events<BookEvent | TaskBreak>>(),
});

/**
 * The id is all that is sent, so neither the text nor the settings can be changed here.
 */
export const resume = route('POST /audiobook/resume/{id}', {
  summary: 'Go on with a book that was cut off',
  guests: true,
  gives: gives<Events<BookEvent | TaskBreak>>(),
});

export const unfinished = route('GET /audiobook/jobs', {
  summary: 'Books that were cut off',
  guests: true,
  gives: gives<InterruptedRenderJobs>(),
});
