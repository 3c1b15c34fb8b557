/*
 * Hands out HTTP agents by the proxy that a URL resolves to, so that requests with the same proxy
 * share kept connections. The certificate context is built once and goes into each agent's
 * options. Whoever creates the object has to call `destroy` in the end, as the agents hold on to
 * idle sockets.
 */
import type http from 'node:http';
import https from 'node:https';
import { proxyAgent } from '#node/http/proxy-agent.ts';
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
    // URLs without a proxy share one direct agent.
    let agent = this.#agents.get(proxy);
    if (!agent) {
      const options = { keepAlive: true, ...(this.#secureContext && { secureContext: this.#secureContext }) };
      agent = proxy ? proxyAgent(proxy, url.protocol, options) : new https.Agent(options);
      this.#agents.set(proxy, agent);
    }
    return agent;
  }

  destroy(): void {
    for (const agent of this.#agents.values()) agent.destroy();
  }
}
