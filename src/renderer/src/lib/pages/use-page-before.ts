import { useRouter } from '@tanstack/react-router';
import { useState } from 'react';
import type { PageAddress } from './addresses.ts';
import { usePages } from './use-pages.ts';

/** The page that showed until this component came; null where there was none. */
export function usePageBefore(): PageAddress | null {
  const router = useRouter({ warn: false });
  const { pageAt } = usePages();
  // The router only settles on a new page once that has been drawn.
  const [before] = useState(() => router?.state.resolvedLocation?.pathname);
  return before === undefined ? null : pageAt(before);
}
