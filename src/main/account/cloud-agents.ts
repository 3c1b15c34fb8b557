import type { Agent } from 'node:http';
import { downloadProxyEnv } from '#main/network/proxy-env.ts';
import { RequestAgents } from '#main/network/request-agents.ts';
import { downloadTrustEnv } from '#main/network/trusted-certificates.ts';

/** The ways to the cloud: through the person's proxy, and with the certificates that this computer trusts. */
export function cloudAgents(): (url: URL) => Agent | undefined {
  let agents: RequestAgents | undefined;
  return (url) => {
    // Without encryption it is a service on this computer.
    if (url.protocol === 'http:') return undefined;
    agents ??= new RequestAgents({ ...downloadProxyEnv(process), ...downloadTrustEnv(process) });
    return agents.for(url);
  };
}
