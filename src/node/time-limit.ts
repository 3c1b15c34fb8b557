/**
 * Aborts with the signal, or after so long. Some versions of Node.js forget a limit that only `AbortSignal.any` knows once
 * they clear up their memory: whoever waits for a server that never answers would then wait for ever.
 */
export function orAfter(ms: number, signal: AbortSignal): AbortSignal {
  const limit = AbortSignal.timeout(ms);
  // One that somebody listens to is kept.
  limit.addEventListener('abort', () => {});
  return AbortSignal.any([signal, limit]);
}
