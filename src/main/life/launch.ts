import type { Host } from './host.ts';
import type { LaunchIntent } from './launch-intent.ts';
import { isLiveWindow } from './live-windows.ts';
import { showWindow } from './main-window.ts';
import { beginOrderlyQuit } from './quit.ts';

/** Serves a launch that another process handed over. */
export function handleLaunch(host: Host, intent: LaunchIntent): void {
  if (host.quitPreparation) {
    if (!intent.stop) host.relaunchIntent = intent;
  } else if (intent.stop) {
    // Somebody is working in an open window: it is not closed from a terminal.
    if (!isLiveWindow(host.mainWindow)) host.observe(beginOrderlyQuit(host, { flush: false }), 'Terminal stop');
  } else if (intent.checkUpdates) {
    showWindow(host, '/settings/updates');
    host.checkForUpdates();
  } else if (!intent.headless) showWindow(host);
}
