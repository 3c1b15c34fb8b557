import type { Agent, AgentOptions } from 'node:https';
import { TLSSocket } from 'node:tls';
import { HttpProxyAgent } from 'http-proxy-agent';
import { HttpsProxyAgent } from 'https-proxy-agent';
import { SocksProxyAgent } from 'socks-proxy-agent';

/** The way through a proxy to the addresses of a scheme. */
export function proxyAgent(proxy: string, scheme: string, options: AgentOptions): Agent {
  // Many proxies dig tunnels to encrypted servers alone.
  const Kind = /^socks/i.test(proxy) ? SocksProxyAgent : scheme === 'https:' ? HttpsProxyAgent : HttpProxyAgent;
  const agent = new Kind(proxy, options) as Connecting;
  const connect = agent.connect.bind(agent);
  agent.connect = async (...request) => connectingUntilSecure(await connect(...request));
  return agent;
}

interface Connecting extends Agent {
  connect: (...request: unknown[]) => Promise<unknown>;
}

/**
 * Newer versions of Node.js take a connection for broken that has something to read before its request is there, unless it is
 * still connecting. One that is encrypted inside another doesn't say so, and a quick server's greeting would end it.
 */
function connectingUntilSecure(socket: unknown): unknown {
  if (!(socket instanceof TLSSocket)) return socket;
  const state: { connecting: boolean } = socket;
  state.connecting = true;
  socket.prependOnceListener('secureConnect', () => {
    state.connecting = false;
    socket.emit('connect');
  });
  return socket;
}
