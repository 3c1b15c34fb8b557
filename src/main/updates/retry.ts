import { setTimeout as sleep } from 'node:timers/promises';
import { isTransientUpdateError } from './update-errors.ts';

/** Tries again after each of the delays, as long as what went wrong may pass. */
export async function withRetry<Result>(delays: readonly number[], operation: () => Promise<Result>): Promise<Result> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await operation();
    } catch (error) {
      const delay = delays[attempt];
      if (delay === undefined || !isTransientUpdateError(error)) throw error;
      await sleep(delay, undefined, { ref: false });
    }
  }
}
