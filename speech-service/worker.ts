import { parentPort } from 'node:worker_threads';
import { tasks } from './tasks.ts';

export interface Order {
  task: keyof typeof tasks;
  input: unknown;
}

parentPort?.on('message', ({ task, input }: Order) => {
  const run = async () => (tasks[task] as (value: unknown) => unknown)(input);
  run().then(
    (result) => parentPort?.postMessage({ result }, result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []),
    (error: unknown) => parentPort?.postMessage({ fault: error instanceof Error ? error.message : String(error) }),
  );
});
