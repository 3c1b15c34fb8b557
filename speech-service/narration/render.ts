/*
 * Turns an order into a bound book. Chapters are spoken one after another, and those that fail are
 * noted and left out while the others go on to `bindBook`. One `Pace` follows the work in
 * characters while speaking and in shares while binding, and its events go out through the job.
 * The finished book is entered in the library last, when its file exists.
 */
import type { BookEvent } from '#shared/wire/narration.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Job } from '../state/jobs.ts';
import { inSeconds } from '../state/work-times.ts';
import { plainWords, say } from '../texts.ts';
import { type BoundChapter, bindBook } from './bind.ts';
import { summarise } from './finished.ts';
import type { Order } from './order.ts';
import { Pace } from './pace.ts';
import { milliseconds, partsOf } from './parts.ts';
import { speakChapter } from './speak-chapter.ts';

/** Speaks the chapters of a book that are not there yet, and binds them all. */
export async function renderBook(service: Service, order: Order, job: Job<BookEvent>): Promise<BookEvent> {
  const { conditions, journal } = service;
  const { signal, tell } = job;
  const { chapters } = order;
  const parts = partsOf(service, order);
  tell({ type: 'started', chapters: chapters.length });
  const pace = new Pace(parts.flat().reduce((sum, { characters }) => sum + characters, 0));
  // Runs for newly spoken sound only. It is also what sends progress while chapters are spoken.
  const heard = (characters: number, seconds: number) => {
    pace.speak(characters, seconds);
    job.progress(pace.event());
  };
  const bound: BoundChapter[] = [];
  const failed: number[] = [];
  let cached = 0;
  const note = (index: number, what: string) =>
    journal.write(`Chapter ${index + 1} of ${chapters.length} of ${job.id} ${what}`);
  for (const [index, { title, language }] of chapters.entries()) {
    try {
      if (conditions.narration.failingChapters?.includes(index)) throw new Error('The control has ordered this');
      // Parts that are found only raise the count in `pace`; people see it with the next newly
      // spoken stretch.
      const chapter = await speakChapter(service, order, parts[index]!, { signal, heard, found: pace.skip });
      bound.push({ title, ...chapter });
      if (chapter.cached) cached++;
      const duration_ms = milliseconds(chapter.length);
      const length = { duration_s: duration_ms / 1000, duration_ms };
      tell({ type: 'chapter', index, title, ...length, cached: chapter.cached || undefined });
      const characters = parts[index]!.reduce((sum, part) => sum + part.characters, 0);
      note(index, `has ${inSeconds(duration_ms)} of sound for ${characters} characters in ${language}`);
    } catch (error) {
      // A cancelled job ends up here too. It has to leave first, or its chapter would count as
      // failed and the loop would go on.
      signal.throwIfAborted();
      // No other chapter would find room either.
      if ((error as NodeJS.ErrnoException).code === 'ENOSPC') throw error;
      // Counted from 0, as in the events; only the journal counts from 1.
      failed.push(index);
      note(index, `failed: ${forLog(error)}`);
      tell({ type: 'chapter_error', index, title, reason: plainWords(error) });
    }
  }
  // One spoken chapter is enough for a book; the `done` event names those that are missing.
  if (bound.length === 0) throw new Refusal(422, say('None of the chapters could be spoken'));
  if (conditions.narration.error) throw new Refusal(500, conditions.narration.error);
  tell({ type: 'assembling' });
  // Speaking fills the first 0.9 of the progress, so a half-written file stands at 0.95.
  const bind = (share: number) => job.progress(pace.binding(share));
  const name = await bindBook(service, order.title, order.binding, bound, signal, bind);
  const output = `books/${name}`;
  // Each chapter is rounded to milliseconds before the sum, as in its own event: two chapters of
  // 1000.4 ms make 2 seconds.
  const seconds = bound.reduce((sum, { length }) => sum + milliseconds(length), 0) / 1000;
  // The book is there, whether it is listed or not.
  await service.library
    .keepFinished({
      job_id: job.id,
      type: order.type,
      title: order.title,
      output,
      created_at: Date.now() / 1000,
      chapters: bound.length,
      duration_s: seconds,
      summary: summarise(order),
    })
    .catch((error: Error) => journal.write(`A finished book is not listed: ${error.message}`));
  return { type: 'done', output, cached_chapters: cached, failed_chapters: failed };
}
