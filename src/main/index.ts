import { serveWithoutBackend } from './backend/no-backend.ts';
import { showWindow } from './life/main-window.ts';
import { startApplication } from './life/start.ts';

// A service joins the application by its entry here; `life/services.ts` holds the order of start and quit.
void startApplication(import.meta.url, {
  supervisor: serveWithoutBackend,
  window: (host) => {
    if (!host.headlessOwner) showWindow(host);
  },
});
