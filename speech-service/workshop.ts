import { statSync } from 'node:fs';
import { Worker } from 'node:worker_threads';
import { Refusal } from './refusal.ts';
import { WaitingLine } from './state/waiting-line.ts';
import { spendOn } from './state/work-times.ts';
import { NARRATORS } from './studio/narrators.ts';
import type { Tasks } from './tasks.ts';
import { languageInUse, say } from './texts.ts';
import type { Fault, Order } from './worker.ts';

type Input<T extends keyof Tasks> = Parameters<Tasks[T]>[0];
type Result<T extends keyof Tasks> = Awaited<ReturnType<Tasks[T]>>;

/** Work that takes longer hangs. Recordings of hours need their time. */
const LIMIT_S: Partial<Record<keyof Tasks, number>> = {
  listen: 900,
  findPauses: 900,
  findOnsets: 900,
  hearFilm: 3600,
  measureSpeech: 900,
  checkDub: 900,
  layTrack: 900,
  slowDown: 3600,
  encodeMp3: 900,
  readBook: 30,
  readPages: 120,
  readText: 30,
  readSubtitles: 30,
  readBundle: 30,
  readManifest: 30,
};
const USUAL_LIMIT_S = 180;

/** Dictionaries take much memory, and a thread frees it for certain only by its end. */
const READING_IDLE_MS = 10 * 60_000;

/** A document made to fill the memory fills only this. */
const MEMORY_MB = 1024;

/** What listens to a recording. Of a short one that takes a moment. */
const LISTENING = new Set<keyof Tasks>(['listen', 'findPauses', 'findEdges', 'hearFilm', 'inspect']);
/** A minute of sound, as recordings are converted. */
const SHORT_BYTES = 6 * 2 ** 20;

function isQuick(task: keyof Tasks, input: unknown) {
  if (!LISTENING.has(task)) return false;
  const path = typeof input === 'string' ? input : (input as { path: string }).path;
  return (statSync(path, { throwIfNoEntry: false })?.size ?? Infinity) <= SHORT_BYTES;
}

/** Hands heavy work to threads, so that no book, long recording or download keeps a take or a dictation waiting. */
export class Workshop {
  readonly #speaking: Bench;
  readonly #narrating: Bench;
  readonly #reading: Bench;
  readonly #quick: Bench;
  readonly #others: Bench;

  constructor(file: string) {
    this.#speaking = new Bench(file, 1);
    this.#narrating = new Bench(file, NARRATORS);
    this.#reading = new Bench(file, 1, READING_IDLE_MS);
    this.#quick = new Bench(file, 2);
    this.#others = new Bench(file, 2);
  }

  /**
   * An aborted `signal` ends the work at once, and the thread with it. What it was writing stays half written: where nobody
   * else clears it away, let it fill the draft of `replaceWhole`.
   */
  run<T extends keyof Tasks>(task: T, input: Input<T>, signal?: AbortSignal): Promise<Result<T>> {
    return this.#benchOf(task, input).run(task, input, signal) as Promise<Result<T>>;
  }

  /** So many stretches of a take can be spoken at a time, as long as nothing else begins. */
  get speakers(): number {
    return 1 + this.#narrating.idle;
  }

  #benchOf(task: keyof Tasks, input: unknown) {
    if (task === 'narrate') return this.#narrating;
    if (task === 'readJapanese') return this.#reading;
    // A long take has the help of threads that no book needs.
    if (task === 'speak' && this.#speaking.idle === 0 && this.#narrating.idle > 0) return this.#narrating;
    if (['speak', 'findPace', 'warm'].includes(task)) return this.#speaking;
    return isQuick(task, input) ? this.#quick : this.#others;
  }
}

/** A few threads that take one piece of work after the other. */
class Bench {
  readonly #free: Thread[];
  readonly #waiting = new WaitingLine<(thread: Thread) => void>();

  constructor(file: string, threads: number, idleMs?: number) {
    this.#free = Array.from({ length: threads }, () => new Thread(file, idleMs));
  }

  get idle(): number {
    return this.#free.length;
  }

  async run(task: keyof Tasks, input: unknown, signal?: AbortSignal) {
    // The one that worked last is warm.
    const thread = this.#free.pop() ?? (await this.#wait(signal));
    try {
      signal?.throwIfAborted();
      return await thread.run(task, input, signal);
    } finally {
      const next = this.#waiting.next();
      if (next) next(thread);
      else this.#free.push(thread);
    }
  }

  /** Whose work is no longer wanted leaves the queue at once. */
  #wait(signal: AbortSignal | undefined) {
    const endWait = spendOn('waiting');
    return new Promise<Thread>((resolve, reject) => {
      const giveUp = () => {
        endWait();
        leave();
        reject(signal?.reason);
      };
      const leave = this.#waiting.join((thread) => {
        endWait();
        signal?.removeEventListener('abort', giveUp);
        resolve(thread);
      });
      if (signal?.aborted) return giveUp();
      signal?.addEventListener('abort', giveUp);
    });
  }
}

/** Starts with its first piece of work. One that breaks or hangs fails that piece alone; the next gets a new one. */
class Thread {
  readonly #file: string;
  readonly #idleMs: number | undefined;
  #worker: Worker | undefined;
  #leaving: NodeJS.Timeout | undefined;

  /** Without a time it stays for as long as the service. */
  constructor(file: string, idleMs?: number) {
    this.#file = file;
    this.#idleMs = idleMs;
  }

  async run(task: keyof Tasks, input: unknown, signal?: AbortSignal): Promise<unknown> {
    clearTimeout(this.#leaving);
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
          () => end(new Refusal(422, say('This took longer than {{seconds}} s and was ended', { seconds }))),
          seconds * 1000,
        );
        const abort = () => end(signal?.reason);
        const done = ({ result, fault }: { result?: unknown; fault?: Fault }) =>
          fault ? reject(Object.assign(new Error(fault.message), fault)) : resolve(result);
        const broke = (error: NodeJS.ErrnoException) =>
          end(
            error.code === 'ERR_WORKER_OUT_OF_MEMORY'
              ? new Refusal(422, say('This file needs more memory than one file may take'))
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
        worker.postMessage({ task, input, language: languageInUse() } satisfies Order);
      });
    } finally {
      over.abort();
      if (this.#idleMs) this.#leaving = setTimeout(() => this.#leave(), this.#idleMs).unref();
    }
  }

  #leave() {
    void this.#worker?.terminate();
    this.#worker = undefined;
  }

  #start() {
    const worker = new Worker(this.#file, { resourceLimits: { maxOldGenerationSizeMb: MEMORY_MB } });
    worker.unref();
    // Between two pieces of work nobody else listens.
    worker.on('error', () => {}).on('exit', () => this.#worker === worker && (this.#worker = undefined));
    return worker;
  }
}
