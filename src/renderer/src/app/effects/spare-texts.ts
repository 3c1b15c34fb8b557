import { useEffect } from 'react';

/** Completes the English texts once the page has nothing better to do: the start has no use for these. */
export function SpareTexts(): null {
  useEffect(() => {
    const idle = requestIdleCallback(() => void import('#page/i18n/add-spare.ts').catch(() => {}));
    return () => cancelIdleCallback(idle);
  }, []);
  return null;
}
