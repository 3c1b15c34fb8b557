/*
 * Nests the shared providers around the router's pages and mounts beside them what belongs to no
 * single page. The two hooks run in the component that renders the providers, so they can't read a
 * context from them. The parts beside the pages come by dynamic import.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { RouterContextProvider, RouterProvider } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useNativeNavigation } from './effects/use-native-navigation.ts';
import { useScaleKeys } from './effects/use-scale-keys.ts';
import { rootProviders } from './root-providers.ts';
import { router } from './router.tsx';

const RootParts = latePart(async () => {
  const { rootParts } = await import('./root-parts.ts');
  return () => rootParts.map((Part, row) => <Part key={row} />);
});

const Toaster = latePart(async () => (await import('#page/components/ui/toaster.tsx')).Toaster);

/** The whole application: what every page shares, what is mounted once, and the studio's frame with its pages. */
export function App() {
  useScaleKeys();
  useNativeNavigation();
  return (
    <QueryClientProvider client={queryClient}>
      {/* What stands beside the pages leads to them, too. */}
      <RouterContextProvider router={router}>
        <RootProviders>
          <RouterProvider router={router} />
          <RootParts />
          <Toaster />
        </RootProviders>
      </RouterContextProvider>
    </QueryClientProvider>
  );
}

/**
 * Folds from the right, so the first in the list ends up outermost: [A, B] gives A around B around
 * the children. A provider can use the contexts of those listed before it.
 */
const RootProviders = ({ children }: { children: ReactNode }) =>
  rootProviders.reduceRight((inside, Provider) => <Provider>{inside}</Provider>, children);
