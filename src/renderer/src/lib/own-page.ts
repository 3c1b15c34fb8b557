/** Whether an address is a page of this application, whatever address the shell serves it at. */
export function isOwnPage(address: string | URL = location.href): boolean {
  const url = URL.parse(String(address), location.href);
  if (!url) return false;
  return url.origin === location.origin || (url.protocol === 'app:' && url.host === 'ondrelle');
}

/** Whether the host serves this page (in the window), not a web server (in a browser's tab). */
export function servedByHost(): boolean {
  return location.protocol === 'app:' || location.host === 'ondrelle.localhost';
}
