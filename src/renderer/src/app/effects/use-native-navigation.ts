import { useEffect } from 'react';
import { hasSettingsPage } from '#page/features/settings/sections.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { router } from '../router.tsx';

/** The host opens the settings, or one of their pages, from the tray or for an update. */
export function useNativeNavigation(): void {
  useEffect(
    () =>
      getBridge()?.app.onNavigate((path) => {
        if (path !== '/settings' && !hasSettingsPage(path)) return;
        runRendererTask('Native navigation to settings', () => router.navigate({ to: path }));
      }),
    [],
  );
}
