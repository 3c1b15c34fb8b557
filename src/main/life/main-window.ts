import { bridgeTable } from '#bridge/table.ts';
import { isTrustedRenderer } from '#main/bridge/sender-checks.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import type { ShellWindow } from '#shell/port.ts';
import { developmentPage } from './build-facts.ts';
import { installBlankWindowGuard } from './blank-window-guard.ts';
import { giveUp, tellWhyNotStarted } from './give-up.ts';
import type { Host } from './host.ts';
import { activateLiveWindow, isLiveWindow, sendToLiveWindow } from './live-windows.ts';
import { beginOrderlyQuit, flushRendererPersistence, quitWithoutWindow } from './quit.ts';
import { blankFallbackUrl, BLANK_CACHE_REPAIR_URL } from './recovery-page.ts';

const PAGE = `${APP_ORIGIN}/index.html`;
const OUTSIDE = ['http:', 'https:', 'mailto:'];
/** A browser that breaks down again so soon would go on doing so. */
const RELAPSE_MS = 60_000;

/** Web and mail addresses go to the system; anything else that a page would open is dropped. */
function openOutside({ shell, observe }: Host, address: string): void {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (url && OUTSIDE.includes(url.protocol)) observe(shell.desktop.openUrl(url.href), 'Web link');
}

/** `lost` has gone with its browser: the new one goes on where somebody was. */
function createWindow(host: Host, lost?: ShellWindow): ShellWindow {
  const { shell, observe } = host;
  const { onFullScreen } = bridgeTable.app;
  const { onMaximizedChange } = bridgeTable.window;
  const staysAfterWindow = host.headlessOwner || process.platform === 'darwin';
  const began = performance.now();
  // Somebody may be writing in another program, which would lose the keyboard.
  const waits = lost !== undefined && !lost.inFront();

  const window = shell.createWindow({
    width: 1280,
    height: 820,
    minWidth: 960,
    minHeight: 640,
    backgroundColor: '#0a0a0a',
    minimized: waits,
  });
  const { page } = window;
  window.onFullScreen((on) => void sendToLiveWindow(window, onFullScreen, on));
  window.onMaximized((on) => void sendToLiveWindow(window, onMaximizedChange, on));
  if (!waits) window.onReadyToShow(() => void activateLiveWindow(window));
  window.onCloseRequested((event) => {
    if (host.quitting) return;
    event.preventDefault();
    if (staysAfterWindow)
      observe(
        flushRendererPersistence(host, { backendStays: true }).then((saved) => saved && window.destroy()),
        'Window persistence flush',
      );
    else observe(beginOrderlyQuit(host, { flush: true }), 'Orderly quit');
  });
  window.onClosed((failure, wasOpen) => {
    if (host.mainWindow === window) host.mainWindow = null;
    if (failure && !host.quitPreparation) {
      if (!staysAfterWindow && (host.trial || !(wasOpen || lost))) {
        // Unless the start has failed by itself, which says why.
        host.started = host.started.then(() => giveUp(host, failure));
      } else {
        observe(Promise.reject(failure), 'Window');
        const isRelapse = lost && performance.now() - began < RELAPSE_MS;
        // The page has kept what was typed, and speech goes on meanwhile.
        if (wasOpen && !isRelapse) {
          host.mainWindow = createWindow(host, window);
          return;
        }
        const told = tellWhyNotStarted(host, failure);
        if (!staysAfterWindow) host.started = host.started.then(() => told);
      }
    }
    if (!staysAfterWindow && !host.quitting) quitWithoutWindow(host);
  });
  page.onOpenWindow((url) => openOutside(host, url));
  page.onWillNavigate((event) => {
    if (isTrustedRenderer(event.url)) return;
    event.preventDefault();
    openOutside(host, event.url);
  });
  installBlankWindowGuard(window, {
    address: PAGE,
    recoveryPage: blankFallbackUrl(shell.app.locale(), shell.scheme.toPage(BLANK_CACHE_REPAIR_URL)),
    // Nobody can save diagnostics there, and a version that is tried is taken back without a reason.
    onRecovery: () => host.journal.record(new Error('The window stayed empty'), 'unhandledRejection'),
    repair: async () => {
      await page.clearCache();
      host.installUpdateOnQuit = false;
      await beginOrderlyQuit(host, { flush: false, restart: true });
    },
  });
  if (developmentPage(host.build) && process.env['ONDRELLE_OPEN_DEVTOOLS'] === '1') page.openDevTools();
  const left = lost?.page.url() ?? '';
  // A page that cannot be loaded is the blank-window guard's business.
  page.load(isTrustedRenderer(left) ? left : PAGE).catch(() => {});
  return window;
}

/** Brings the window forward, opens it where there is none, and takes its page to a route. */
export function showWindow(host: Host, route?: string): void {
  if (host.quitPreparation) return;
  if (isLiveWindow(host.mainWindow)) activateLiveWindow(host.mainWindow);
  else host.mainWindow = createWindow(host);
  if (route === undefined) return;
  const window = host.mainWindow;
  const navigate = () => void sendToLiveWindow(window, bridgeTable.app.onNavigate, route);
  if (!window.page.loading()) return navigate();
  const off = window.page.onLoaded(() => {
    off();
    navigate();
  });
}
