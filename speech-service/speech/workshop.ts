import { Worker } from 'node:worker_threads';
import type { Tasks } from './tasks.ts';

type Input<T extends keyof Tasks> = Parameters<Tasks[T]>[0];
type Result<T extends keyof Tasks> = Awaited<ReturnType<Tasks[T]>>;

interface Waiting {
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** Hands heavy work to threads of its own: one speaks, so that no long recording or download keeps a take waiting. */
export class Workshop {
  readonly #speaking: Thread;
  readonly #others: Thread;

  constructor(file: string) {
    this.#speaking = new Thread(file);
    this.#others = new Thread(file);
  }

  run<T extends keyof Tasks>(task: T, input: Input<T>): Promise<Result<T>> {
    return (task === 'speak' || task === 'warm' ? this.#speaking : this.#others).run(task, input);
  }
}

/** Starts with the first piece of work. */
class Thread {
  readonly #file: string;
  readonly #waiting = new Map<number, Waiting>();
  #worker: Worker | undefined;
  #last = 0;

  constructor(file: string) {
    this.#file = file;
  }

  run<T extends keyof Tasks>(task: T, input: Input<T>): Promise<Result<T>> {
    const id = ++this.#last;
    return new Promise<Result<T>>((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject });
      (this.#worker ??= this.#start()).postMessage({ id, task, input });
    });
  }

  #start() {
    const worker = new Worker(this.#file);
    worker.unref();
    worker.on('message', ({ id, result, fault }: { id: number; result?: unknown; fault?: string }) => {
      const waiting = this.#waiting.get(id);
      this.#waiting.delete(id);
      if (fault === undefined) waiting?.resolve(result as never);
      else waiting?.reject(new Error(fault));
    });
    // A thread that breaks fails the work it had; the next piece gets a new thread.
    const broken = (error: Error) => {
      if (this.#worker === worker) this.#worker = undefined;
      for (const { reject } of this.#waiting.values()) reject(error);
      this.#waiting.clear();
    };
    worker.on('error', broken);
    worker.on('exit', (code) => broken(new Error(`The speech thread ended with code ${code}`)));
    return worker;
  }
}
