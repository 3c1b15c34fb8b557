import { QueryClientProvider } from '@tanstack/react-query';
import { createHashHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import './page.css';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { selectLine } from '#page/features/dubbing/view/shown-lines.ts';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';

/** As many lines as the address says. */
const total = Number(new URLSearchParams(location.search).get('lines'));
const text = 'For forty years he climbed these stairs, every single evening.';
dubSession.setState({
  jobId: 'film',
  inputType: 'audio',
  phase: 'editing',
  target: 'English',
  segments: Array.from({ length: total }, (_, at) => ({
    id: `line-${at}`,
    start: at * 4,
    end: at * 4 + 3,
    text: `${at}. ${text}`,
    text_original: 'Vierzig Jahre lang ist er jeden Abend diese Treppe hinaufgestiegen.',
    translations: { en: text },
    speaker_id: `Speaker ${(at % 3) + 1}`,
  })),
});
window.fetch = () => Promise.resolve(Response.json({ detail: 'Not Found' }, { status: 404 }));
Object.assign(window, { jumpTo: (at: number) => selectLine(`line-${at}`) });

const Page = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <DubPage />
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
