/** Where the reader is in the reference stands in the page's path, before the studio's own address. */
export const BASE_PATH = '/api-reference';

/** Takes it out again: everywhere else the path says nothing. */
export function leaveReference(): void {
  if (location.pathname.startsWith(BASE_PATH)) history.replaceState(history.state, '', `/${location.hash}`);
}
