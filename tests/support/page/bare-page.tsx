/*
 * Wraps one page in the query client, the kit and a router whose root route is that page. Each
 * call makes a new router, so call it once, outside rendering; the query client and its cache are
 * shared between calls.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { createHashHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import type { ComponentType } from 'react';
import './bare-page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';

/** A page of the studio with what it needs around it and nothing more, for benches. */
export function barePage(Page: ComponentType) {
  const component = () => (
    <main className="@container/workspace flex h-dvh flex-col">
      <Page />
    </main>
  );
  // The route is kept behind the `#`, so navigating never changes which document a reload asks
  // for.
  const router = createRouter({ routeTree: createRootRoute({ component }), history: createHashHistory() });
  return (
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <RouterProvider router={router} />
      </KitProvider>
    </QueryClientProvider>
  );
}
