import { QueryClientProvider } from '@tanstack/react-query';
import {
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
  type RouteComponent,
} from '@tanstack/react-router';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PageError } from '#page/app/errors/page-error.tsx';
import { AppShell } from '#page/app/shell/app-shell.tsx';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { createPageHistory } from '#page/lib/pages/page-history.ts';

interface StudioOptions {
  /** The pages by their paths; the first one opens. */
  pages: Record<string, RouteComponent>;
  /** The frame around them: the whole studio's when not given. */
  frame?: RouteComponent;
  width?: number;
}

/** Shows pages in the studio's frame and gives the router that moves between them. */
export async function showStudio({ pages, frame = AppShell, width = 1280 }: StudioOptions) {
  await page.viewport(width, 820);
  const root = createRootRoute({ component: frame });
  const routeTree = root.addChildren(
    Object.entries(pages).map(([path, component]) => createRoute({ getParentRoute: () => root, path, component })),
  );
  location.hash = Object.keys(pages)[0]!;
  const router = createRouter({ routeTree, history: createPageHistory(), defaultErrorComponent: PageError });
  // Else the page would come some time after the frame.
  await router.load();
  const { unmount } = await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <RouterProvider router={router} />
        <Toaster />
      </KitProvider>
    </QueryClientProvider>,
  );
  return { router, unmount };
}
