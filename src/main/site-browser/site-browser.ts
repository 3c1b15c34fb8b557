/*
 * Keeps at most one website view, in `#open`, and handles the page's requests about it. `open`
 * creates the view or loads another address into the present one, and requests that act on a view
 * throw when there is none. Escape, a closed window and a navigation of the window's page all end
 * in `dispose`. State changes go to the window that holds the view; `null` says that it is gone.
 */
import { bridgeTable } from '#bridge/table.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import { browserUrl, isWebsite } from '#shared/utils/browser-url.ts';
import type { Off, ShellDesktop, ShellView, ShellWindow } from '#shell/port.ts';
import { installedBrowsers, openInBrowser, type System } from './installed-browsers.ts';

interface OpenView {
  window: ShellWindow;
  view: ShellView;
  offs: Off[];
}

/** Shows one website at a time inside the application's window, and opens it in the person's own browsers. */
export class SiteBrowser {
  readonly #desktop: Pick<ShellDesktop, 'openUrl'>;
  readonly #system: System;
  #open: OpenView | undefined;

  constructor(desktop: Pick<ShellDesktop, 'openUrl'>, system: System) {
    this.#desktop = desktop;
    this.#system = system;
  }

  readonly handlers: BridgeHandlers['browser'] = {
    open: ({ window }, address) => {
      const url = browserUrl(address);
      // An existing view stays in the window it was created in, even if another window asks.
      if (this.#open) window.show();
      else this.#open = this.#create(window);
      this.#open.view.load(url);
    },
    close: () => this.dispose(),
    state: () => this.#open?.view.state() ?? null,
    navigate: (_caller, address) => {
      const { view } = this.#opened();
      view.load(browserUrl(address));
    },
    command: (_caller, command) => this.#opened().view[command](),
    bounds: (_caller, bounds) => this.#opened().view.setBounds(bounds),
    installed: () => {
      // Called for its check alone: without an open view the list of browsers isn't given out.
      this.#opened();
      return installedBrowsers(this.#system).map(({ id, name }) => ({ id, name }));
    },
    openExternal: async (_caller, id) => {
      // The address is read from the view, so the caller chooses the browser but not what it
      // opens.
      const url = browserUrl(this.#opened().view.state().url);
      if (id === 'default') await this.#desktop.openUrl(url);
      else await openInBrowser(id, url, this.#system);
    },
  };

  async dispose(): Promise<void> {
    const open = this.#open;
    if (!open) return;
    // Cleared before the first wait, so a second call returns at once. The listeners go next, so
    // no state from the closing view can follow the final `null`.
    this.#open = undefined;
    for (const off of open.offs) off();
    sendToLiveWindow(open.window, bridgeTable.browser.onState, null);
    await open.view.dispose();
  }

  #create(window: ShellWindow): OpenView {
    const view = window.addView(isWebsite);
    const dispose = () => void this.dispose();
    const offs = [
      view.onChange((state) => void sendToLiveWindow(window, bridgeTable.browser.onState, state)),
      view.onEscape(dispose),
      window.onClosed(dispose),
      // Not when it sets out: it may be refused, and the page then stays.
      window.page.onNavigated(dispose),
    ];
    return { window, view, offs };
  }

  #opened(): OpenView {
    if (!this.#open) throw new Error('Untrusted browser request');
    return this.#open;
  }
}
