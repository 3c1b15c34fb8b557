import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { Refusal } from '../refusal.ts';
import type { Tasks } from './tasks.ts';

type Input<T extends keyof Tasks> = Parameters<Tasks[T]>[0];
type Result<T extends keyof Tasks> = Awaited<ReturnType<Tasks[T]>>;

/** Work that takes longer hangs. Recordings of hours need their time. */
const LIMIT_S: Partial<Record<keyof Tasks, number>> = {
  listen: 900,
  findPauses: 900,
  hearFilm: 3600,
  measureSpeech: 900,
  checkDub: 900,
  layTrack: 900,
  slowDown: 3600,
  encodeMp3: 900,
  readBook: 30,
  readPages: 120,
  readText: 30,
  readBundle: 30,
};
const USUAL_LIMIT_S = 180;

/** A document made to fill the memory fills only this. */
const MEMORY_MB = 1024;

/** So many stretches of a book are spoken at a time. The rest of the processor is left to everything else. */
export const NARRATORS = Math.max(1, Math.min(4, availableParallelism() >> 1));

/** Hands heavy work to threads of its own: one speaks, so that no book, long recording or download keeps a take waiting. */
export class Workshop {
  readonly #speaking: Bench;
  readonly #narrating: Bench;
  readonly #others: Bench;

  constructor(file: string) {
    this.#speaking = new Bench(file, 1);
    this.#narrating = new Bench(file, NARRATORS);
    this.#others = new Bench(file, 2);
  }

  /** An aborted `signal` ends the work at once, and the thread with it. */
  run<T extends keyof Tasks>(task: T, input: Input<T>, signal?: AbortSignal): Promise<Result<T>> {
    return this.#benchOf(task).run(task, input, signal) as Promise<Result<T>>;
  }

  #benchOf(task: keyof Tasks) {
    if (task === 'narrate') return this.#narrating;
    return task === 'speak' || task === 'warm' ? this.#speaking : this.#others;
  }
}

/** A few threads that take one piece of work after the other. */
class Bench {
  readonly #free: Thread[];
  readonly #waiting: ((thread: Thread) => void)[] = [];

  constructor(file: string, threads: number) {
    this.#free = Array.from({ length: threads }, () => new Thread(file));
  }

  async run(task: keyof Tasks, input: unknown, signal?: AbortSignal) {
    // The one that worked last is warm.
    const thread = this.#free.pop() ?? (await new Promise<Thread>((resolve) => this.#waiting.push(resolve)));
    try {
      signal?.throwIfAborted();
      return await thread.run(task, input, signal);
    } finally {
      const next = this.#waiting.shift();
      if (next) next(thread);
      else this.#free.push(thread);
    }
  }
}

/** Starts with its first piece of work. One that breaks or hangs fails that piece alone; the next gets a new one. */
class Thread {
  readonly #file: string;
  #worker: Worker | undefined;

  constructor(file: string) {
    this.#file = file;
  }

  async run(task: keyof Tasks, input: unknown, signal?: AbortSignal): Promise<unknown> {
    const worker = (this.#worker ??= this.#start());
    const seconds = LIMIT_S[task] ?? USUAL_LIMIT_S;
    const over = new AbortController();
    try {
      return await new Promise((resolve, reject) => {
        const end = (reason: unknown) => {
          reject(reason);
          this.#worker = undefined;
          void worker.terminate();
        };
        const limit = setTimeout(
          () => end(new Refusal(422, `This took longer than ${seconds} s and was ended`)),
          seconds * 1000,
        );
        const abort = () => end(signal?.reason);
        const done = ({ result, fault }: { result?: unknown; fault?: string }) =>
          fault === undefined ? resolve(result) : reject(new Error(fault));
        const broke = (error: NodeJS.ErrnoException) =>
          end(
            error.code === 'ERR_WORKER_OUT_OF_MEMORY'
              ? new Refusal(422, 'This file needs more memory than one file may take')
              : error,
          );
        const exited = (code: number) => end(new Error(`The speech thread ended with code ${code}`));
        signal?.addEventListener('abort', abort);
        worker.on('message', done).on('error', broke).on('exit', exited);
        over.signal.addEventListener('abort', () => {
          clearTimeout(limit);
          signal?.removeEventListener('abort', abort);
          worker.off('message', done).off('error', broke).off('exit', exited);
        });
        worker.postMessage({ task, input });
      });
    } finally {
      over.abort();
    }
  }

  #start() {
    const worker = new Worker(this.#file, { resourceLimits: { maxOldGenerationSizeMb: MEMORY_MB } });
    worker.unref();
    // Between two pieces of work nobody else listens.
    worker.on('error', () => {}).on('exit', () => this.#worker === worker && (this.#worker = undefined));
    return worker;
  }
}
