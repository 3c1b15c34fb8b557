import { randomUUID } from 'node:crypto';
import type { BackendWork } from '#shared/wire/health.ts';
import type { StopReason, TaskBreak } from '#shared/wire/tasks.ts';
import { forLog, Refusal } from '../refusal.ts';
import { plainWords, say } from '../texts.ts';
import type { Activity } from './activity.ts';
import type { Journal } from './journal.ts';
import { inSeconds } from './work-times.ts';

/** What a job tells of itself, at the least. */
export interface Told {
  type: string;
}

export interface JobEvent extends Told {
  [field: string]: unknown;
}

/** An ended job can be asked for its end so long. */
const REMEMBERED_MS = 3_600_000;

/** Work that outlasts the call that began it. Whoever follows it hears all it told so far, then the rest as it comes. */
export class Job<Event extends Told = JobEvent> {
  readonly id: string;
  readonly #cancel = new AbortController();
  readonly #told: (Event | TaskBreak)[] = [];
  #progress: Event | undefined;
  #ended = false;
  #waiting: (() => void)[] = [];

  constructor(id: string) {
    this.id = id;
  }

  get signal(): AbortSignal {
    return this.#cancel.signal;
  }

  get ended() {
    return this.#ended;
  }

  cancel = () => this.#cancel.abort(new Error('Cancelled'));

  /** Cancels it, and comes back once nothing of it runs any more. Whoever follows it hears the reason. */
  async stop(cause?: StopReason): Promise<void> {
    this.#cancel.abort(new Error('Cancelled', { cause }));
    while (!this.#ended) await this.#news();
  }

  /** What everybody must hear, also who comes later. */
  tell = (event: Event | TaskBreak) => {
    this.#progress = undefined;
    this.#told.push(event);
    this.#wake();
  };

  /** How far the work is; only the latest counts. */
  progress = (event: Event) => {
    this.#progress = event;
    this.#wake();
  };

  end(event: Event | TaskBreak) {
    this.tell(event);
    this.#ended = true;
    this.#wake();
  }

  #wake() {
    for (const goOn of this.#waiting.splice(0)) goOn();
  }

  /** Ends after the last event. */
  async *follow(): AsyncGenerator<Event | TaskBreak> {
    let heard = 0;
    let seen: Event | undefined;
    for (;;) {
      while (heard < this.#told.length) yield this.#told[heard++]!;
      if (this.#ended) return;
      if (this.#progress && this.#progress !== seen) yield (seen = this.#progress);
      else await this.#news();
    }
  }

  #news = () => new Promise<void>((resolve) => this.#waiting.push(resolve));
}

/** A job as others than its own work know it. */
export type BegunJob<Event extends Told = Told> = Omit<Job<Event>, 'tell' | 'progress' | 'end'>;

export class Jobs {
  readonly #jobs = new Map<string, BegunJob>();
  readonly #activity: Activity;
  readonly #journal: Pick<Journal, 'write'>;

  constructor(activity: Activity, journal: Pick<Journal, 'write'>) {
    this.#activity = activity;
    this.#journal = journal;
  }

  /** Whoever knows the name of a job also knows what it tells. */
  find = <Event extends Told = Told>(id: string) => this.#jobs.get(id) as BegunJob<Event> | undefined;

  /** `work` gives its last event. A failure or a cancelled job tells its own. */
  start<Event extends Told = JobEvent>(
    name: BackendWork,
    work: (job: Job<Event>) => Promise<Event>,
    id: string = randomUUID(),
  ): Job<Event> {
    if (this.#jobs.get(id)?.ended === false) throw new Refusal(409, say('This is being worked on already'));
    const job = new Job<Event>(id);
    this.#jobs.set(id, job);
    const began = performance.now();
    const note = (what: string) => this.#journal.write(`Work ${id} (${name}) ${what}`);
    const run = async () => {
      // One that never ends leaves a trace, too.
      note('begins');
      const lasted = () => inSeconds(performance.now() - began);
      try {
        const last = await this.#activity.during(name, () => work(job));
        note(`ends after ${lasted()}: ${last.type}`);
        job.end(last);
      } catch (error) {
        note(job.signal.aborted ? `was cancelled after ${lasted()}` : `failed after ${lasted()}: ${forLog(error)}`);
        job.end(lastWords(job, error));
      }
      setTimeout(() => this.#jobs.get(id) === job && this.#jobs.delete(id), REMEMBERED_MS).unref();
    };
    void run();
    return job;
  }
}

function lastWords({ signal }: BegunJob, error: unknown): TaskBreak {
  if (signal.aborted) return { type: 'cancelled', reason: (signal.reason as { cause?: StopReason }).cause };
  if ((error as NodeJS.ErrnoException).code === 'ENOSPC')
    return { type: 'error', error: say('The disk is full'), docs_topic: 'DISK_FULL' };
  if (!(error instanceof Refusal)) return { type: 'error', error: plainWords(error) };
  const { message } = error;
  const { detail, ...more } = error.body;
  return { type: 'error', error: message, ...(typeof detail === 'object' ? detail : { detail }), ...more };
}
