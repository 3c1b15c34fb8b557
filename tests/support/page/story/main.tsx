import { QueryClientProvider } from '@tanstack/react-query';
import { createHashHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import './page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { StoriesPage } from '#page/features/longform/longform-page.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { editLongform } from '#page/lib/longform/longform-session.ts';

/** As many lines as the address says. */
const count = Number(new URLSearchParams(location.search).get('lines'));
editLongform('stories', {
  lines: Array.from({ length: count }, (_, at) => ({
    id: `line-${at}`,
    text: `Line ${at}: the lamp was still burning when we reached the pier, though nobody had lived there for years.`,
    character: '',
    profileId: null,
  })),
});
const answers: Record<string, object> = {
  '/api/engines': { tts: { active: 'dedirarur', backends: [{ id: 'dedirarur', available: true }] } },
  '/api/profiles': [],
};
window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  return Promise.resolve(Response.json(answers[pathname] ?? {}, { status: pathname in answers ? 200 : 404 }));
};

const Page = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <StoriesPage />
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
