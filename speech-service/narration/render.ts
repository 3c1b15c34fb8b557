import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Job, JobEvent } from '../state/jobs.ts';
import { type BoundChapter, bindBook } from './bind.ts';
import { chapterFiles, chapterLength, milliseconds } from './chapter-files.ts';
import type { Chapter, Order } from './order.ts';
import { Pace } from './pace.ts';
import { speakChapter } from './speak-chapter.ts';

const sizeOf = ({ lines }: Chapter) => lines.reduce((sum, { text }) => sum + text.length, 0);

/** Speaks the chapters of a book that are not there yet, and binds them all. */
export async function renderBook(service: Service, order: Order, job: Job): Promise<JobEvent> {
  const { library, conditions } = service;
  const { signal, tell } = job;
  const { chapters } = order;
  const files = chapterFiles(service, order);
  tell({ type: 'started', chapters: chapters.length });
  const sizes = chapters.map(sizeOf);
  const pace = new Pace(sizes.reduce((sum, size) => sum + size, 0));
  const bound: BoundChapter[] = [];
  const failed: number[] = [];
  let cached = 0;
  for (const [index, chapter] of chapters.entries()) {
    const { title } = chapter;
    const path = library.chapters.placeFor(files[index]!);
    const known = library.chapters.has(files[index]!);
    try {
      if (conditions.narration.failingChapters?.includes(index)) throw new Error('The control has ordered this');
      if (known) await library.chapters.touch(files[index]!);
      else
        await speakChapter(service, order, chapter, path, signal, (characters, seconds) => {
          pace.speak(characters, seconds);
          job.progress(pace.event());
        });
    } catch (error) {
      signal.throwIfAborted();
      if (isFull(error)) throw new Refusal(507, 'The disk is full', { docs_topic: 'DISK_FULL' });
      failed.push(index);
      pace.skip(sizes[index]!);
      tell({ type: 'chapter_error', index, title, reason: error instanceof Error ? error.message : String(error) });
      continue;
    }
    const length = await chapterLength(path);
    bound.push({ title, path, length });
    if (known) {
      cached++;
      pace.skip(sizes[index]!);
    }
    const duration_ms = milliseconds(length);
    tell({
      type: 'chapter',
      index,
      title,
      duration_s: duration_ms / 1000,
      duration_ms,
      ...(known && { cached: true }),
    });
  }
  if (bound.length === 0) throw new Refusal(422, 'None of the chapters could be spoken');
  if (conditions.narration.error) throw new Refusal(500, conditions.narration.error);
  tell({ type: 'assembling' });
  const bind = (share: number) => job.progress(pace.binding(share));
  const name = await bindBook(service, order.title, order.binding, bound, signal, bind);
  return { type: 'done', output: `books/${name}`, cached_chapters: cached, failed_chapters: failed };
}

const isFull = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ENOSPC';
