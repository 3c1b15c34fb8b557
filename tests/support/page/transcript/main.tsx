import { QueryClientProvider } from '@tanstack/react-query';
import { createHashHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import './page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { TranscriptionsPage } from '#page/features/transcriptions/transcriptions-page.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';

/** Speech of as many minutes as the address says, and a note beside it. */
const minutes = Number(new URLSearchParams(location.search).get('minutes'));
const text = 'For forty years he climbed these stairs, every single evening.';
const segments = Array.from({ length: minutes * 15 }, (_, at) => ({
  start: at * 4,
  end: at * 4 + 3,
  text,
  speaker: `Speaker ${(at >> 2) % 2}`,
}));
const entry = { language: 'en', timestamp: '2026-12-31T09:42:00.000Z', duration_s: minutes * 60 };
const speech = { ...entry, id: 1, text: segments.map((segment) => segment.text).join(' '), segments };
const note = { ...entry, id: 2, text: 'Buy lamp oil.', segments: [] };
localStorage.setItem('kstr_transcriptions', JSON.stringify([note, speech]));
window.fetch = () => Promise.resolve(Response.json({ detail: 'Not Found' }, { status: 404 }));

const Page = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <TranscriptionsPage />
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
