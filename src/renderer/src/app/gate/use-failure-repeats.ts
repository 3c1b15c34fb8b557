import { useState } from 'react';

/**
 * How often the backend has failed in the same way, with tries between. Remembered through each try, so that one more
 * failure reads as a higher count and not as a new screen.
 */
export function useFailureRepeats(failed: boolean, message = ''): number {
  const [last, setLast] = useState({ failed: false, message, count: 0 });
  if (failed !== last.failed || (failed && message !== last.message)) {
    const again = message === last.message ? last.count + 1 : 1;
    setLast(failed ? { failed, message, count: again } : { ...last, failed });
  }
  return failed ? last.count : 0;
}
