import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// Applied to the page before anything is drawn.
import '#page/lib/theme/appearance.ts';
import '#page/lib/theme/theme.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';
import { installConsoleCapture } from '#page/lib/diagnostics/console-capture.ts';
import { installGlobalErrorRecovery } from '#page/lib/diagnostics/error-recovery.ts';
import { startPersistence } from '#page/lib/storage/page-storage.ts';
import { App } from './app/app.tsx';
import { router } from './app/router.tsx';
import { installCopyGuard } from './app/guards/copied-marks.ts';
import { installFileDropGuard } from './app/guards/file-drops.ts';
import { installForeignDomGuard } from './app/guards/foreign-dom.ts';
import { installFocusGuard } from './app/guards/lost-focus.ts';
import { installPreloadRecovery } from './app/guards/preload-recovery.ts';

// In this order: the console also keeps what the error recovery prints, and all of them see the first drawing.
installForeignDomGuard();
installConsoleCapture();
installGlobalErrorRecovery();
installPreloadRecovery();
installFileDropGuard();
installCopyGuard();
installFocusGuard();
startPersistence('main');

const root = createRoot(document.getElementById('root')!);
if (import.meta.env.DEV && location.hash === '#/kit') {
  const { KitPage } = await import('./app/kit/kit-page.tsx');
  root.render(<KitPage />);
} else if (import.meta.env.DEV && location.hash === '#/gate') {
  const { GatePage } = await import('./app/gate/dev/gate-page.tsx');
  root.render(<GatePage />);
} else {
  // A router that knows its page draws the studio's frame at once, not in a second go. Its failures are drawn, too.
  const routed = router.load().catch(() => {});
  void Promise.all([readyToDraw, routed]).then(() =>
    root.render(
      <StrictMode>
        <App />
      </StrictMode>,
    ),
  );
}
