import type { ComponentType, ReactNode } from 'react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { ErrorBoundary } from './errors/error-boundary.tsx';
import { SettingsConditions } from './settings/settings-conditions.tsx';
import { SiteBrowserHost } from './site-browser/site-browser-host.tsx';

/** State that every page shares, outermost first. They live as long as the window, whatever page is open. */
export const rootProviders: readonly ComponentType<{ children: ReactNode }>[] = [
  ErrorBoundary,
  KitProvider,
  SiteBrowserHost,
  SettingsConditions,
  GenerationProvider,
];
