import { setTimeout as sleep } from 'node:timers/promises';

const STARTING_MS = 60_000;

/** For a race with a browser that may never answer. */
export async function silence(ms = STARTING_MS): Promise<never> {
  await sleep(ms, undefined, { ref: false });
  throw new Error('The browser does not respond');
}
