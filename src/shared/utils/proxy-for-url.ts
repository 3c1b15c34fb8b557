const PROXY_SCHEME = /^(?:https?|socks(?:4a?|5h?)?):$/;

/** The proxy that the environment names for this address; empty for the direct way. */
export function setupProxyForUrl(url: string | URL, env: Readonly<Record<string, string | undefined>>): string {
  const variable = (name: string) => env[name] || env[name.toUpperCase()] || '';
  const { protocol, hostname, port } = new URL(url);
  const scheme = protocol.slice(0, -1);
  if (goesDirect(hostname, port || (scheme === 'https' ? '443' : '80'), variable('no_proxy'))) return '';

  const named = variable(`${scheme}_proxy`) || variable('all_proxy');
  return named && wholeProxyAddress(named);
}

/** Most people leave out the scheme of a proxy that speaks HTTP. */
export function wholeProxyAddress(named: string): string {
  const proxy = named.includes('://') ? named : `http://${named}`;
  const parsed = URL.canParse(proxy) ? new URL(proxy) : undefined;
  if (!parsed?.hostname || !PROXY_SCHEME.test(parsed.protocol))
    throw new Error('Invalid or unsupported proxy URL; use HTTP, HTTPS, or SOCKS.');
  return proxy;
}

const withoutBrackets = (host: string) => host.replace(/^\[(.*)\]$/, '$1');

function goesDirect(hostname: string, port: string, noProxy: string): boolean {
  const host = withoutBrackets(hostname);
  return noProxy
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean)
    .some((entry) => {
      if (entry === '*') return true;
      // More than one colon outside brackets is an IPv6 address, not a port.
      const [, name, only] = /^(\[.*\]|[^:]*):(\d+)$/.exec(entry) ?? [undefined, entry];
      if (only !== undefined && only !== port) return false;
      const pattern = withoutBrackets(name!);
      return (
        host === pattern ||
        (pattern.startsWith('.') && host === pattern.slice(1)) ||
        (/^[.*]/.test(pattern) && host.endsWith(pattern.replace(/^\*/, '')))
      );
    });
}
