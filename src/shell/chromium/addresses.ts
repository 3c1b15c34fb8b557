import { APP_ORIGIN, BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';

const move = (url: string, from: string, to: string) =>
  url === from || url.startsWith(`${from}/`) ? to + url.slice(from.length) : url;

/** The host speaks of `app://`; the browser can only open the page under an address of the web. */
export const toBrowser = (url: string): string => move(url, APP_ORIGIN, BROWSER_ORIGIN);
export const fromBrowser = (url: string): string => move(url, BROWSER_ORIGIN, APP_ORIGIN);

/** An empty document, for a window that waits for its page. It is open to anybody. */
export const WAITING_PATH = '/__waiting';
export const WAITING_PAGE = BROWSER_ORIGIN + WAITING_PATH;
