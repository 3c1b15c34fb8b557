import { useEffect } from 'react';
import { getBridge } from '#page/lib/bridge.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { pagesOf } from '#page/lib/pages/use-pages.ts';
import { router } from '../router.tsx';

/** The host opens the settings, or one of their pages, from the tray or for an update. */
export function useNativeNavigation(): void {
  useEffect(
    () =>
      getBridge()?.app.onNavigate((path) => {
        const { pageAt, navigate } = pagesOf(router);
        const page = /^\/settings(\/|$)/.test(path) && pageAt(path);
        if (page) runRendererTask('Native navigation to settings', () => navigate(page));
      }),
    [],
  );
}
