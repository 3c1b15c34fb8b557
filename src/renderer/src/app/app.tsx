import { QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { useScaleKeys } from '#page/hooks/use-scale-keys.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { rootParts, rootProviders } from './root-parts.ts';
import { router } from './router.tsx';
import { useTrayLabels } from './tray-labels.ts';

/** The whole application: what every page shares, what is mounted once, and the studio's frame with its pages. */
export function App() {
  useTrayLabels();
  useScaleKeys();
  return (
    <QueryClientProvider client={queryClient}>
      <RootProviders>
        <RouterProvider router={router} />
        {rootParts.map((Part, row) => (
          <Part key={row} />
        ))}
      </RootProviders>
    </QueryClientProvider>
  );
}

const RootProviders = ({ children }: { children: ReactNode }) =>
  rootProviders.reduceRight((inside, Provider) => <Provider>{inside}</Provider>, children);
