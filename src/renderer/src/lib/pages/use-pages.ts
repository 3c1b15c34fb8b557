import { useRouter, type AnyRouter } from '@tanstack/react-router';
import { useMemo } from 'react';
import type { PageAddress } from './addresses.ts';
import { UNKNOWN_BELOW, UNKNOWN_PATH } from './shown-path.ts';

export interface Pages {
  navigate: (to: PageAddress) => Promise<void>;
  /** Whether a page stands at this address: a link to anywhere else would lead nowhere. */
  hasPage: (path: string | null | undefined) => path is PageAddress;
}

/** Of a part that is shown without a router, such as in a test, no page can be reached. */
export const pagesOf = (router: AnyRouter | null): Pages => ({
  navigate: async (to) => router?.navigate({ to }),
  hasPage(path): path is PageAddress {
    const page = path ? router?.getMatchedRoutes(path)[2] : undefined;
    return page !== undefined && page.path !== UNKNOWN_PATH && !page.path.endsWith(UNKNOWN_BELOW);
  },
});

/** The way to other pages, for components. */
export function usePages(): Pages {
  const router = useRouter({ warn: false });
  return useMemo(() => pagesOf(router), [router]);
}
