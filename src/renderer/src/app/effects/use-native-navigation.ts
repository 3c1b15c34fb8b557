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
        const { hasPage, navigate } = pagesOf(router);
        if (/^\/settings(\/|$)/.test(path) && hasPage(path))
          runRendererTask('Native navigation to settings', () => navigate(path));
      }),
    [],
  );
}
