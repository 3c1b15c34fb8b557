/*
 * Starts the service with this process's environment and the paths of two scripts beside it.
 */
import { join } from 'node:path';
import { start } from './start.ts';

const program = (name: string) => join(import.meta.dirname, `${name}.js`);

await start(process.env, { worker: program('worker'), engine: program('engine') });
