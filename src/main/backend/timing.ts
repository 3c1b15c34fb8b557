/** Milliseconds. One record, so that tests need not wait as long as people's machines may. */
export const TIMING = {
  probe: 1500,
  readinessPoll: 500,
  supervisionPoll: 2000,
  /** After the process ended: for another instance of the application to take over. */
  replacementGrace: 10_000,
  replacementPoll: 500,
  logRead: 3000,
};
export type Timing = typeof TIMING;

/** Waits; false when the attempt was given up meanwhile. */
export async function pause(ms: number, attempt: AbortSignal): Promise<boolean> {
  if (attempt.aborted) return false;
  return await new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      attempt.removeEventListener('abort', end);
      resolve(!attempt.aborted);
    };
    const timer = setTimeout(end, ms);
    attempt.addEventListener('abort', end);
  });
}
