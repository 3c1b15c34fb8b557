import type { Agent, AgentOptions } from 'node:https';
import { HttpProxyAgent } from 'http-proxy-agent';
import { HttpsProxyAgent } from 'https-proxy-agent';
import { SocksProxyAgent } from 'socks-proxy-agent';

/** The way through a proxy to the addresses of a scheme. */
export function proxyAgent(proxy: string, scheme: string, options: AgentOptions): Agent {
  if (/^socks/i.test(proxy)) return new SocksProxyAgent(proxy, options);
  // Many proxies dig tunnels to encrypted servers alone.
  return scheme === 'https:' ? new HttpsProxyAgent(proxy, options) : new HttpProxyAgent(proxy, options);
}
