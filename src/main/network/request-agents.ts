import http from 'node:http';
import https from 'node:https';
import { HttpsProxyAgent } from 'https-proxy-agent';
import { SocksProxyAgent } from 'socks-proxy-agent';
import { setupProxyForUrl } from '#shared/utils/proxy-for-url.ts';
import { trustedContext } from './trusted-certificates.ts';

/** The connections of one download: each address is reached directly or through its proxy, and connections are kept. */
export class RequestAgents {
  readonly #env: Readonly<Record<string, string | undefined>>;
  readonly #agents = new Map<string, http.Agent>();
  readonly #secureContext;

  constructor(env: Readonly<Record<string, string | undefined>>) {
    this.#env = env;
    this.#secureContext = trustedContext(env);
  }

  for(url: URL): http.Agent {
    const proxy = setupProxyForUrl(url, this.#env);
    let agent = this.#agents.get(proxy);
    if (!agent) {
      const options = { keepAlive: true, ...(this.#secureContext && { secureContext: this.#secureContext }) };
      if (!proxy) agent = new https.Agent(options);
      else if (proxy.toLowerCase().startsWith('socks')) agent = new SocksProxyAgent(proxy, options);
      else agent = new HttpsProxyAgent(proxy, options);
      this.#agents.set(proxy, agent);
    }
    return agent;
  }

  destroy(): void {
    for (const agent of this.#agents.values()) agent.destroy();
  }
}
