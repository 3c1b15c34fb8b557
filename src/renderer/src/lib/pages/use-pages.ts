import { useRouter, type AnyRouter } from '@tanstack/react-router';
import { use, useMemo } from 'react';
import type { PageAddress } from './addresses.ts';
import { HiddenPagesContext } from './hidden-pages.ts';
import { UNKNOWN_BELOW, UNKNOWN_PATH } from './shown-path.ts';

export interface Pages {
  navigate: (to: PageAddress) => Promise<void>;
  /** Whether a page stands at this address: a link to anywhere else would lead nowhere. */
  hasPage: (path: PageAddress) => boolean;
  /** Whether it is the page that shows now. */
  isShown: (path: PageAddress) => boolean;
  /** Whether a page stands there, for a text from outside: its address, or null. */
  pageAt: (text: string) => PageAddress | null;
}

/** Of a part that is shown without a router, such as in a test, no page can be reached. */
export function pagesOf(router: AnyRouter | null, hidden: readonly string[] = []): Pages {
  function stands(path: string): path is PageAddress {
    const page = router?.getMatchedRoutes(path)[2];
    if (!page || page.path === UNKNOWN_PATH || page.path.endsWith(UNKNOWN_BELOW)) return false;
    return !hidden.some((one) => path === one || path.startsWith(`${one}/`));
  }
  return {
    navigate: async (to) => router?.navigate({ to }),
    hasPage: stands,
    isShown: (path) => router?.state.matches.at(-1)?.pathname === path,
    pageAt: (text) => (stands(text) ? text : null),
  };
}

/** The way to other pages, for components. */
export function usePages(): Pages {
  const router = useRouter({ warn: false });
  const hidden = use(HiddenPagesContext);
  return useMemo(() => pagesOf(router, hidden), [router, hidden]);
}
