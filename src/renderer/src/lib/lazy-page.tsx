import type { RouteComponent } from '@tanstack/react-router';
import { useState, type ComponentType } from 'react';
import { whenFirstDrawn } from './after-drawing.ts';
import { retryableLazy } from './retryable-lazy.tsx';

/** No page has come yet: the studio's frame shows at once, and its first page joins it there. */
let starting = true;

/**
 * A page whose module is loaded when its route is entered, or ahead of that on intent. The router waits for `preload`
 * and shows its error screen when that fails; the next try loads again.
 */
export function lazyPage(load: () => Promise<ComponentType>): RouteComponent {
  let Page: ComponentType | undefined;
  let loading: Promise<ComponentType> | undefined;

  async function request() {
    try {
      Page = await load();
      starting = false;
      return Page;
    } finally {
      loading = undefined;
    }
  }
  const loaded = async () => Page ?? (await (loading ??= request()));
  /** What the start has asked for, until the page takes it over with its failure, if it is one. */
  let early: Promise<ComponentType> | undefined;
  const FirstPage = retryableLazy(async () => {
    const page = early ?? loaded();
    early = undefined;
    return { default: await page };
  });

  function LazyPage() {
    // For as long as it is mounted: to change over when the module has come would begin the page anew.
    const [joins] = useState(!Page);
    if (joins) return <FirstPage />;
    return Page && <Page />;
  }
  return Object.assign(LazyPage, {
    async preload() {
      if (starting) {
        // The gate shows first, and needs no page.
        early = whenFirstDrawn().then(loaded);
        early.catch(() => {});
      } else await loaded();
    },
  });
}
