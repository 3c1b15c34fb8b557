import { QueryClientProvider } from '@tanstack/react-query';
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import '../gallery/page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { ProjectsPage } from '#page/features/projects/projects-page.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';

/** As many as the address says after its "#". */
const projects = Array.from({ length: Number(location.hash.slice(1)) }, (_, at) => ({
  id: `film-${at}`,
  name: `Film number ${at}`,
  updated_at: 1_700_000_000 + at,
}));

window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  if (pathname === '/api/projects') return Promise.resolve(Response.json(projects));
  return Promise.resolve(Response.json(pathname === '/api/longform/jobs' ? { jobs: [] } : []));
};

const Page = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <ProjectsPage />
  </main>
);
const router = createRouter({ routeTree: createRootRoute({ component: Page }), history: createMemoryHistory() });

createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    <KitProvider>
      <RouterProvider router={router} />
    </KitProvider>
  </QueryClientProvider>,
);
