import { QueryClientProvider } from '@tanstack/react-query';
import { createHashHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import './page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { GalleryPage } from '#page/features/gallery/gallery-page.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';

/** As many voices as the address says. */
const total = Number(new URLSearchParams(location.search).get('voices'));
const items = Array.from({ length: total }, (_, at) => ({
  id: `voice-${at}`,
  name: `Voice number ${at}`,
  instruct: 'female, middle-aged, moderate pitch, british accent',
}));

window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  if (pathname === '/api/archetypes') return Promise.resolve(Response.json({ items, offset: 0, total }));
  return Promise.resolve(Response.json([]));
};

const Page = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <GalleryPage />
  </main>
);
const router = createRouter({ routeTree: createRootRoute({ component: Page }), history: createHashHistory() });

createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    <KitProvider>
      <RouterProvider router={router} />
    </KitProvider>
  </QueryClientProvider>,
);
