/*
 * Sets up repair and translation by agents for one host, and gives back the function that takes it
 * all down again. Repair runs, translations and the completions lent to the speech backend get the
 * same `work`, and so share one set of programs and one slot. Requests from the page come in
 * through the handlers registered under `repair`; events go back to it through the live window.
 */
import { homedir } from 'node:os';
import { dirname } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { bridgeTable } from '#bridge/table.ts';
import { backendRoot } from '#main/backend/spawn-plan.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { activateLiveWindow, sendToLiveWindow } from '#main/life/live-windows.ts';
import type { Services } from '#main/life/services.ts';
import { AgentSlot } from './agent-slot.ts';
import { lendCompletions } from './completion/lend-completions.ts';
import { AgentPrograms } from './processes/agent-programs.ts';
import { removeLeftFolders } from './private-folders.ts';
import { CallAgreement } from './repair/call-agreement.ts';
import { repairHandlers } from './repair/handlers.ts';
import { RepairRuns } from './repair/repair-runs.ts';
import { SourceWorkspace } from './repair/workspace.ts';
import { translationHandlers } from './translation/handlers.ts';

/** The quit has little time for everybody. An agent that takes longer is ended with the host. */
const LEAVING_MS = 1000;

/**
 * `supervisor` is a function that is called when the service starts, so the supervisor needn't
 * exist yet when `agentServices` is called.
 */
interface Backend {
  supervisor: () => BackendSupervisor;
  setupRuntime: () => Promise<void>;
}

/** The agent programs that a person has on this machine, and what they are lent for their work here. */
export const agentServices = ({ supervisor, setupRuntime }: Backend): Pick<Services, 'repairAgents'> => ({
  async repairAgents(host) {
    const { bridge, build, journal, shell } = host;
    const { env, platform, execPath } = process;
    const home = homedir();
    const backend = supervisor();
    const tempRoot = shell.app.path('temp');
    // Not awaited, so a slow or failing removal doesn't hold up the start.
    removeLeftFolders(tempRoot).catch((error: unknown) => {
      console.error('[main] What agents were lent before cannot be removed', error);
    });
    const programs = new AgentPrograms({ env, platform, home });
    const work = { programs, slot: new AgentSlot() };
    const source = new SourceWorkspace(shell.app.path('userData'), backendRoot(dirname(build.folders.page)));
    // The page is told of an empty call as well, but only a real one brings the window forward.
    const agreement = new CallAgreement((call) => {
      // Somebody who looks elsewhere would never know that they are asked.
      if (call) activateLiveWindow(host.mainWindow);
      return sendToLiveWindow(host.mainWindow, bridgeTable.repair.onCall, call);
    });
    const repair = new RepairRuns({
      ...work,
      source,
      backend,
      // A function, like `status` below, so that a run reads the backend's value of that moment
      // and not the one from the start.
      dataDirectory: () => backend.dataDirectory,
      backendKey: shell.backendKey,
      controls: { status: () => backend.status, restartBackend: () => backend.restart(), setupRuntime },
      toolServer: [execPath, build.folders.repairToolServer],
      mayCall: agreement.ask,
      tempRoot,
      env,
      recentErrors: () => journal.recent(),
      push: (event) => void sendToLiveWindow(host.mainWindow, bridgeTable.repair.onEvent, event),
    });
    // The `stopTranslation` in here serves twice: the page reaches it among the handlers, and the
    // shutdown below calls it directly.
    const translation = translationHandlers(work, (event) =>
      sendToLiveWindow(host.mainWindow, bridgeTable.repair.onTranslationEvent, event),
    );
    const unregister = bridge.register({
      repair: {
        list: (_, options) => programs.list(options),
        ...repairHandlers(repair, source, agreement, { dialogs: shell.dialogs, home }),
        ...translation,
      },
    });
    // A failure is logged and leaves `takeBack` undefined. Repair and translation work without it,
    // and the shutdown then skips that step.
    const takeBack = await lendCompletions(work).catch((error: unknown) => {
      console.error('[main] The speech backend cannot ask agents', error);
    });
    // The handlers go first, so that the page can't begin new work while the running work is being
    // stopped. The wait for the slot comes last, when everything that might hold it has been told
    // to stop.
    return async () => {
      unregister();
      translation.stopTranslation();
      await repair.stop();
      await takeBack?.();
      // An agent that is leaving still has its files.
      await atMost(LEAVING_MS, work.slot.free);
    };
  },
});
