import { QueryClientProvider } from '@tanstack/react-query';
import { RouterContextProvider, RouterProvider } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useNativeNavigation } from './effects/use-native-navigation.ts';
import { useScaleKeys } from './effects/use-scale-keys.ts';
import { useTrayLabels } from './effects/use-tray-labels.ts';
import { rootParts, rootProviders } from './root-parts.ts';
import { router } from './router.tsx';

/** The whole application: what every page shares, what is mounted once, and the studio's frame with its pages. */
export function App() {
  useScaleKeys();
  useTrayLabels();
  useNativeNavigation();
  return (
    <QueryClientProvider client={queryClient}>
      {/* What stands beside the pages leads to them, too. */}
      <RouterContextProvider router={router}>
        <RootProviders>
          <RouterProvider router={router} />
          {rootParts.map((Part, row) => (
            <Part key={row} />
          ))}
        </RootProviders>
      </RouterContextProvider>
    </QueryClientProvider>
  );
}

const RootProviders = ({ children }: { children: ReactNode }) =>
  rootProviders.reduceRight((inside, Provider) => <Provider>{inside}</Provider>, children);
