import type { ComponentType, ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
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

/**
 * What is mounted once beside the pages, inside the providers: work that goes on whatever page is open, banners and
 * dialogs that may appear over any of them. A capability joins by one row; the order is that of the document. All but
 * what must not miss a moment comes once the first page stands.
 */
export const rootParts: readonly ComponentType[] = [
  latePart(async () => (await import('./effects/route-breadcrumbs.ts')).RouteBreadcrumbs),
  latePart(async () => (await import('#page/lib/models/install-jobs.ts')).ModelInstallSync),
  latePart(async () => (await import('#page/lib/backend/change-feed.ts')).RealtimeEventSync),
  latePart(async () => (await import('#page/lib/dictation/native-shortcut.ts')).NativeDictationSync),
  latePart(async () => (await import('#page/features/cloud-sync/cloud-sync-runtime.ts')).CloudSyncRuntime),
  latePart(async () => (await import('#page/speech/generation/generate-budget-sync.ts')).GenerateBudgetSync),
  latePart(async () => (await import('#page/speech/generation/first-sound-handoff.ts')).FirstSoundHandoff),
  latePart(async () => (await import('#page/features/models/terms/model-licence-gate.tsx')).ModelLicenceGate),
  latePart(async () => (await import('#page/features/gpu-offer/gpu-offer-banner.tsx')).GpuOfferBanner),
  latePart(async () => (await import('#page/features/updates/restart-question.tsx')).UpdateRestartConfirm),
  latePart(async () => (await import('#page/features/settings/storage/reset-outcome.tsx')).ResetOutcome),
  latePart(async () => (await import('#page/features/settings/storage/move-dialog.tsx')).MoveGoesOn),
  Toaster,
];
