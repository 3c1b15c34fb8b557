import type { ComponentType } from 'react';
import { latePart } from '#page/components/late-part.tsx';

/**
 * What is mounted once beside the pages, inside the providers: work that goes on whatever page is open, banners and
 * dialogs that may appear over any of them. A capability joins by one row; the order is that of the document. They come
 * once the first page stands, and so does this table.
 */
export const rootParts: readonly ComponentType[] = [
  latePart(async () => (await import('./effects/route-breadcrumbs.ts')).RouteBreadcrumbs),
  latePart(async () => (await import('#page/components/announcer.tsx')).Announcer),
  latePart(async () => (await import('./notices/lost-work.ts')).LostWork),
  latePart(async () => (await import('./notices/stop-question.tsx')).StopQuestion),
  latePart(async () => (await import('./notices/save-question.tsx')).SaveQuestion),
  latePart(async () => (await import('#page/features/analytics/analytics-runtime.ts')).AnalyticsRuntime),
  latePart(async () => (await import('#page/lib/models/install-jobs.ts')).ModelInstallSync),
  latePart(async () => (await import('#page/lib/backend/change-feed.ts')).RealtimeEventSync),
  latePart(async () => (await import('#page/lib/dictation/native-shortcut.ts')).NativeDictationSync),
  latePart(async () => (await import('./effects/tray-labels.ts')).TrayLabels),
  latePart(async () => (await import('#page/features/batch/batch-outcome.ts')).BatchOutcome),
  latePart(async () => (await import('#page/features/cloud-sync/cloud-sync-runtime.ts')).CloudSyncRuntime),
  latePart(async () => (await import('#page/speech/generation/generate-budget-sync.ts')).GenerateBudgetSync),
  latePart(async () => (await import('#page/speech/generation/first-sound-handoff.ts')).FirstSoundHandoff),
  latePart(async () => (await import('#page/features/models/terms/model-licence-gate.tsx')).ModelLicenceGate),
  latePart(async () => (await import('#page/features/gpu-offer/gpu-offer-banner.tsx')).GpuOfferBanner),
  latePart(async () => (await import('#page/features/settings/storage/reset-outcome.tsx')).ResetOutcome),
  latePart(async () => (await import('#page/features/settings/storage/move-dialog.tsx')).MoveGoesOn),
  latePart(async () => (await import('#page/features/settings/storage/returned-library.ts')).ReturnedLibrary),
  latePart(async () => (await import('./effects/cut-texts.ts')).CutTexts),
  latePart(async () => (await import('./notices/press-open.ts')).PressOpen),
  latePart(async () => (await import('./effects/spare-texts.ts')).SpareTexts),
];
