/*
 * Offers one `SiteBrowser` over the bridge; the returned cleanup unregisters its handlers before
 * disposing it, so that no late call opens another view.
 */
import type { Services } from '#main/life/services.ts';
import { thisSystem } from './installed-browsers.ts';
import { SiteBrowser } from './site-browser.ts';

export const siteBrowserServices: Pick<Services, 'siteBrowser'> = {
  siteBrowser({ shell, bridge }) {
    const browser = new SiteBrowser(shell.desktop, thisSystem(shell.app.path('home')));
    const off = bridge.register({ browser: browser.handlers });
    return async () => {
      off();
      await browser.dispose();
    };
  },
};
