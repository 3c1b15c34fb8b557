import { useRouter, type ErrorComponentProps } from '@tanstack/react-router';
import { use, useEffect } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { ErrorRecovery } from './error-recovery.tsx';

/** With the page's title bar, which the first screen does without. */
const RouteError = retryableLazy(async () => ({ default: (await import('./route-error.tsx')).RouteError }));

/** Takes the place of a page that failed; the frame around it stays in use. */
export function PageError({ error }: ErrorComponentProps) {
  const router = useRouter();
  useEffect(() => reportFailedPart(error, true), [error]);
  const inSettings = use(SettingsPageTitleContext) !== null;
  const recovery = <ErrorRecovery error={error} reset={() => void router.invalidate()} />;
  return (
    <LazyBoundary fallback={inSettings ? recovery : <PageColumn>{recovery}</PageColumn>}>
      <RouteError>{recovery}</RouteError>
    </LazyBoundary>
  );
}
