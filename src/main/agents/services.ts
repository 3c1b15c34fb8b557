import { homedir } from 'node:os';
import { bridgeTable } from '#bridge/table.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import type { Services } from '#main/life/services.ts';
import { AgentSlot } from './agent-slot.ts';
import { lendCompletions } from './completion/lend-completions.ts';
import { AgentPrograms } from './processes/agent-programs.ts';
import { translationHandlers } from './translation/handlers.ts';

/** The agent programs that a person has on this machine, and what they are lent for their work here. */
export const agentServices = (): Pick<Services, 'repairAgents'> => ({
  async repairAgents(host) {
    const programs = new AgentPrograms({ env: process.env, platform: process.platform, home: homedir() });
    const work = { programs, slot: new AgentSlot() };
    const translation = translationHandlers(work, (event) =>
      sendToLiveWindow(host.mainWindow, bridgeTable.repair.onTranslationEvent, event),
    );
    const unregister = host.bridge.register({
      repair: { list: (_, options) => programs.list(options), ...translation },
    });
    const takeBack = await lendCompletions(work).catch((error: unknown) => {
      console.error('[main] The speech backend cannot ask agents', error);
    });
    return async () => {
      unregister();
      translation.stopTranslation();
      await takeBack?.();
      // An agent that is leaving still has its files.
      await work.slot.take().catch(() => {});
    };
  },
});
