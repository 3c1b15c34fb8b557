import { setPriority } from 'node:os';
import { parentPort } from 'node:worker_threads';
import { tasks } from './tasks.ts';
import { inLanguageOf } from './texts.ts';

export interface Order {
  task: keyof typeof tasks;
  input: unknown;
  /** Of whoever wants it done. */
  language: string;
}

/** Of an error, the way to the other thread would leave out the code, such as that of a full disk. */
export interface Fault {
  name: string;
  message: string;
  code: string | undefined;
}

const faultOf = (error: unknown): Fault =>
  error instanceof Error
    ? { name: error.name, message: error.message, code: (error as NodeJS.ErrnoException).code }
    : { name: 'Error', message: String(error), code: undefined };

/** Somebody waits for a take or a preview, but not for each line of a book or a dub. */
const NICE = 10;

parentPort?.on('message', ({ task, input, language }: Order) => {
  // Linux alone has priorities for threads: elsewhere the whole service would step back.
  if (task === 'narrate' && process.platform === 'linux') setPriority(NICE);
  const run = async () => (tasks[task] as (value: unknown) => unknown)(input);
  inLanguageOf(language, {}, run).then(
    (result) => parentPort?.postMessage({ result }, result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []),
    (error: unknown) => parentPort?.postMessage({ fault: faultOf(error) }),
  );
});
