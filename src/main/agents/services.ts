import { homedir } from 'node:os';
import type { Services } from '#main/life/services.ts';
import { AgentPrograms } from './processes/agent-programs.ts';

/** The agent programs that a person has on this machine, and what they are lent for their work here. */
export const agentServices = (): Pick<Services, 'repairAgents'> => ({
  repairAgents({ bridge }) {
    const programs = new AgentPrograms({ env: process.env, platform: process.platform, home: homedir() });
    return bridge.register({ repair: { list: (_, options) => programs.list(options) } });
  },
});
