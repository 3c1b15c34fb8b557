import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { ShellDialogs } from '#shell/port.ts';
import type { CallAgreement } from './call-agreement.ts';
import type { RepairRuns } from './repair-runs.ts';
import type { SourceWorkspace } from './workspace.ts';

/** What the page may ask of the agents that operate and repair the application. The bridge has checked who is asking. */
export const repairHandlers = (
  runs: RepairRuns,
  source: SourceWorkspace,
  agreement: CallAgreement,
  { dialogs, home }: { dialogs: ShellDialogs; home: string },
) =>
  ({
    getState: () => runs.state(),
    start: (_, request) => runs.start(request),
    getCall: () => agreement.call,
    answerCall: (_, id, agreed) => agreement.answer(id, agreed),
    async stop() {
      await runs.stop();
      return await runs.state();
    },
    async chooseWorkspace({ window }) {
      const workspaceError = await source.choose(dialogs, window, home);
      return { ...(await runs.state()), ...(workspaceError && { workspaceError }) };
    },
  }) satisfies BridgeHandlers['repair'];
