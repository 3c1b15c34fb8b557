/*
 * Starts, resumes and lists the making of books. startBook checks the encoder and loads the model
 * first, then starts a job whose events the caller follows; the job enters the book in the
 * library, renders it and marks it finished. resumeBook waits for an earlier job of the same id,
 * fetches the stored order and hands both to startBook. The entry's list of part files ties this
 * together, since listUnfinished reads from it how many chapters are done.
 */
import { randomUUID } from 'node:crypto';
import { atMost } from '#node/at-most.ts';
import type { BookEvent, InterruptedRenderJob } from '#shared/wire/narration.ts';
import { follow } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { BegunJob, Job } from '../state/jobs.ts';
import { loadModel } from '../studio/studio.ts';
import { say } from '../texts.ts';
import { requireEncoder } from './bind.ts';
import { requireCover } from './covers.ts';
import type { Order } from './order.ts';
import { tidyLibrary } from './library.ts';
import { partsOf } from './parts.ts';
import { renderBook } from './render.ts';

const isRunning =
  ({ jobs }: Service) =>
  (id: string) =>
    jobs.find(id)?.ended === false;

/** Renders a book for as long as the caller listens. What hangs up early can go on later. */
export async function startBook({ service, signal }: Call, order: Order, id: string = randomUUID()) {
  const { library, jobs } = service;
  await requireEncoder(order.binding.format, signal);
  await loadModel(service, signal);
  const work = async (job: Job<BookEvent>): Promise<BookEvent> => {
    // One line for each chapter, with its part files separated by spaces: "a b\nc" is two
    // chapters. listUnfinished splits it the same way, so file names must hold neither.
    const entry = {
      job_id: id,
      type: order.type,
      title: order.title,
      created_at: Date.now() / 1000,
      chapters: partsOf(service, order)
        .map((parts) => parts.map(({ file }) => file).join(' '))
        .join('\n'),
    };
    try {
      await library.begin(entry, order, isRunning(service));
      const done = await renderBook(service, order, job);
      await library.finish(id);
      return done;
    } catch (error) {
      // Comes first, so whatever fails after a cancel counts as a stop, even a full disk.
      if (job.signal.aborted) return { type: 'stopped' };
      if ((error as NodeJS.ErrnoException).code === 'ENOSPC')
        throw new Refusal(507, say('The disk is full'), { docs_topic: 'DISK_FULL' });
      throw error;
    } finally {
      await tidyLibrary(service);
    }
  };
  // Loading may have outlasted the caller. A signal that is already aborted fires no event, so the
  // listener below would never cancel the job.
  signal.throwIfAborted();
  const job = jobs.start(order.type, work, id);
  signal.addEventListener('abort', job.cancel, { once: true });
  return follow(job);
}

/** Stopping a book and resuming it at once gets here before the first work has ended. */
const LEAVING_MS = 5000;

/**
 * Reads the job's events to their end merely to learn when it is over, for LEAVING_MS at most.
 */
async function letEnd(job: BegunJob) {
  const end = async () => {
    for await (const _ of job.follow());
  };
  await atMost(LEAVING_MS, end());
}

export async function resumeBook(call: Call, id: string) {
  const last = call.service.jobs.find(id);
  if (last) await letEnd(last);
  if (isRunning(call.service)(id)) throw new Refusal(409, say('This book is being made already'));
  const order = call.service.library.orderOf(id);
  if (!order) throw notFound(say('Unfinished book not found'));
  if (order.binding.cover) requireCover(call.service, order.binding.cover);
  return startBook(call, order, id);
}

/** Also those at work: whoever has just stopped one asks before the service has noticed. */
export const listUnfinished = ({ library }: Service): InterruptedRenderJob[] =>
  library.unfinished.map(({ chapters, ...entry }) => {
    // A chapter counts only when all its files are there: of "a b\nc" with a and c kept, one of
    // two is done.
    const all = chapters.split('\n');
    const done = all.filter((files) => files.split(' ').every(library.chapters.has));
    return { ...entry, total_chapters: all.length, chapters_done: done.length };
  });
