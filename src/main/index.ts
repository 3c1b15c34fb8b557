import { backendServices } from './backend/services.ts';
import { showWindow } from './life/main-window.ts';
import { startApplication } from './life/start.ts';

// A service joins the application by its entry here; `life/services.ts` holds the order of start and quit.
void startApplication(import.meta.url, {
  ...backendServices(),
  window: (host) => {
    if (!host.headlessOwner) showWindow(host);
  },
});
