import { bridgeTable } from '#bridge/table.ts';
import { isLiveWindow, sendToLiveWindow } from '#main/life/live-windows.ts';
import type { Host } from '#main/life/host.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import type { Off, ShellWindow } from '#shell/port.ts';
import type { Captures } from './captures.ts';

const PAGE = `${APP_ORIGIN}/index.html#/capture`;
const SIZE = { width: 480, height: 210 };
const ABOVE_THE_EDGE = 240;
/** The studio, which may just be opening, comes first. */
const LATER_MS = 2000;

/** The small window that listens. It is made ahead of the first dictation and then kept, out of sight between two. */
export class RecorderWindow {
  readonly #host: Host;
  readonly #captures: () => Captures;
  #unregister: Off | undefined;
  #preparing: NodeJS.Timeout | undefined;

  constructor(host: Host, captures: () => Captures) {
    this.#host = host;
    this.#captures = captures;
  }

  /** Whoever presses the key speaks at once, and a new window would miss the first words. */
  prepare(): void {
    clearTimeout(this.#preparing);
    this.#preparing = setTimeout(() => this.#window(), LATER_MS);
  }

  show(): void {
    this.#window().showInactive((area) => ({
      x: Math.round(area.x + (area.width - SIZE.width) / 2),
      y: area.y + area.height - ABOVE_THE_EDGE,
    }));
  }

  hide(): void {
    const { recorderWindow } = this.#host;
    if (isLiveWindow(recorderWindow)) recorderWindow.hide();
  }

  /** Its page has loaded, and hears of dictations from now on. */
  connect(): void {
    this.#unregister ??= this.#captures().listen(
      (event) => void sendToLiveWindow(this.#host.recorderWindow, bridgeTable.capture.onEvent, event),
    );
  }

  /** Without a page nobody listens, and no word of this dictation will come. */
  disconnect(): void {
    this.#unregister?.();
    this.#unregister = undefined;
  }

  destroy(): void {
    clearTimeout(this.#preparing);
    this.disconnect();
    this.#host.recorderWindow?.destroy();
  }

  #window(): ShellWindow {
    const { recorderWindow } = this.#host;
    return isLiveWindow(recorderWindow) ? recorderWindow : this.#create();
  }

  #create(): ShellWindow {
    const window = this.#host.shell.createWindow({
      ...SIZE,
      minWidth: SIZE.width,
      minHeight: SIZE.height,
      backgroundColor: '#0a0a0a',
      floating: true,
    });
    this.#host.recorderWindow = window;
    const { page } = window;
    window.onClosed(() => {
      if (this.#host.recorderWindow === window) this.#host.recorderWindow = null;
      this.disconnect();
    });
    page.onGone(() => {
      this.disconnect();
      // The next dictation gets a new one.
      window.destroy();
    });
    // Not when it sets out: it may be refused, and the page then stays.
    page.onNavigated(() => this.disconnect());
    page.onWillNavigate((event) => event.preventDefault());
    page.load(PAGE).catch(() => window.destroy());
    return window;
  }
}
