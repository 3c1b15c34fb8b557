import { parentPort } from 'node:worker_threads';
import { tasks } from './speech/tasks.ts';

export interface Order {
  id: number;
  task: keyof typeof tasks;
  input: unknown;
}

parentPort?.on('message', ({ id, task, input }: Order) => {
  const run = tasks[task] as (value: unknown) => Promise<unknown>;
  run(input).then(
    (result) =>
      parentPort?.postMessage({ id, result }, result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []),
    (error: unknown) => parentPort?.postMessage({ id, fault: error instanceof Error ? error.message : String(error) }),
  );
});
