import { parseWinInetProxy, proxyBypassHosts, systemProxy } from './system-proxy.ts';

/** The page knows this text and explains what to do. */
const BYPASS_UNSUPPORTED = 'ONDRELLE_PROXY_BYPASS_UNSUPPORTED';
const LOOPBACK = ['localhost', '127.0.0.1', '::1'];

const entries = (list: string | undefined) =>
  (list ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);

/** The proxy variables for the programs and requests of an installation: the user's own, else those of Windows. */
export function downloadProxyEnv(
  { env, platform }: Pick<NodeJS.Process, 'env' | 'platform'>,
  readSystemProxy = systemProxy,
): Record<string, string> {
  const found: Record<string, string> = {};
  for (const [name, value] of Object.entries(env))
    if (value !== undefined && /^(?:https?|all|no)_proxy$/i.test(name)) found[name] = value;

  const bypass = [...entries(found['NO_PROXY']), ...entries(found['no_proxy'])];
  const explicit = Object.keys(found).some((name) => name.toLowerCase() !== 'no_proxy');
  const system = platform === 'win32' && !explicit ? readSystemProxy() : undefined;
  if (system) {
    const hosts = proxyBypassHosts(system.bypass ?? '');
    // To guess which hosts must be reached directly could send a company's own traffic outside.
    if (!hosts) throw new Error(BYPASS_UNSUPPORTED);
    Object.assign(found, parseWinInetProxy(system.server));
    bypass.push(...hosts);
  }
  const direct = [...new Set([...bypass, ...LOOPBACK])].join(',');
  return { ...found, NO_PROXY: direct, no_proxy: direct };
}
