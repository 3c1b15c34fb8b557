/*
 * Makes an audiobook from chapters and looks after the finished ones. The making answers with a
 * stream of events, while the list of finished books is a call of its own.
 */
import { binding, chapters, reading } from '../book-wish.ts';
import type { BookEvent, FinishedBooks } from '../narration.ts';
import { type Events, gives, route } from '../route.ts';
import type { TaskBreak } from '../tasks.ts';

export const finished = route('GET /longform/jobs', {
  summary: 'Finished stories and audiobooks, newest first',
  guests: true,
  gives: gives<FinishedBooks>(),
});

export const forget = route('DELETE /longform/jobs/{id}', {
  summary: 'Forget a finished book; its file stays',
  guests: true,
  gives: gives<object>(),
});

export const removeImported = route('DELETE /longform/imported/{id}', {
  summary: 'Remove the sound of a book that came in a bundle',
  guests: true,
  gives: gives<object>(),
});

/**
 * The fields of `reading` and `binding` lie flat beside `chapters`. A name present in both would
 * take its schema from `binding`, which is spread last.
 */
export const render = route('POST /longform/render', {
  summary: 'Make an audiobook of a story, for as long as the caller listens',
  guests: true,
  json: { chapters, ...reading, ...binding },
  gives: gives<Events<BookEvent | TaskBreak>>(),
});
