import { APP_ORIGIN, BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';

/** Whether this is the application's own page in its window, whatever address the shell serves it at. */
export const servedByHost = (): boolean => [APP_ORIGIN, BROWSER_ORIGIN].includes(location.origin);
