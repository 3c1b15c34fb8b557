/*
 * Reads the proxy that a Windows user has set from the registry, and turns it into the forms that
 * proxy variables use. `systemProxy` gives the raw server and bypass texts, which
 * `parseWinInetProxy` and `proxyBypassHosts` then convert independently of each other. A query
 * that fails or takes too long counts as no proxy.
 */
import { execFileSync } from 'node:child_process';

export interface SystemProxy {
  /** One address for everything, or items such as `https=proxy:8080`, separated by ";". */
  server: string;
  /** The hosts that are reached directly, separated by ";". */
  bypass?: string;
}

const SETTINGS = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Internet Settings`;

/** The proxy that the user of this Windows has set for everything. */
export function systemProxy(): SystemProxy | undefined {
  try {
    return parseInternetSettings(
      execFileSync('reg.exe', ['query', SETTINGS], {
        encoding: 'utf8',
        timeout: 2500,
        windowsHide: true,
        stdio: ['ignore', 'pipe', 'ignore'],
      }),
    );
  } catch {
    return undefined;
  }
}

export function parseInternetSettings(listing: string): SystemProxy | undefined {
  const text = (name: string) => new RegExp(`^\\s*${name}\\s+REG_SZ[ \\t]+(.*)$`, 'im').exec(listing)?.[1]?.trim();
  // A server can stay in the registry while the proxy is switched off, so the switch has to be on
  // as well.
  const server = /^\s*ProxyEnable\s+REG_DWORD\s+0x0*1\s*$/im.test(listing) && text('ProxyServer');
  if (!server) return undefined;
  const bypass = text('ProxyOverride');
  return { server, ...(bypass && { bypass }) };
}

export function parseWinInetProxy(raw: string): { HTTP_PROXY?: string; HTTPS_PROXY?: string } {
  const proxies = new Map<string, string>();
  for (const item of raw.split(';')) {
    // `https=proxy:8080` gives the kind `https`, a bare `proxy:8080` the kind `all`.
    // `ftp=proxy:21` matches no known scheme, keeps its `=` and is skipped below.
    const [, scheme = 'all', address = ''] = /^(?:(https?|socks)\s*=\s*)?(.*)$/i.exec(item.trim()) ?? [];
    if (!address || /[\s=]/.test(address)) continue;
    const kind = scheme.toLowerCase();
    const proxy = address.includes('://') ? address : `${kind === 'socks' ? 'socks5h' : 'http'}://${address}`;
    if (isProxyAddress(proxy)) proxies.set(kind, proxy);
  }
  // A scheme's own entry wins over the general one; SOCKS is the last choice.
  const forScheme = (scheme: string) => proxies.get(scheme) ?? proxies.get('all') ?? proxies.get('socks');
  const [http, https] = [forScheme('http'), forScheme('https')];
  return { ...(http && { HTTP_PROXY: http }), ...(https && { HTTPS_PROXY: https }) };
}

function isProxyAddress(value: string): boolean {
  if (!URL.canParse(value)) return false;
  const { protocol, hostname, pathname, search, hash } = new URL(value);
  return (
    /^(?:https?|socks[45]|socks4a|socks5h):$/.test(protocol) && !!hostname && /^\/?$/.test(pathname + search + hash)
  );
}

/** The same list as `NO_PROXY` has it; null when one entry can't be said there. */
export function proxyBypassHosts(raw: string): string[] | null {
  const hosts = raw
    .split(';')
    .map((entry) => entry.trim().replace(/^\*\./, '.'))
    .filter(Boolean);
  // An empty list stays an empty array, while an entry such as `<local>` makes the whole result
  // null.
  return hosts.every((host) => host === '*' || /^[\w.:[\]-]+$/.test(host)) ? hosts : null;
}
