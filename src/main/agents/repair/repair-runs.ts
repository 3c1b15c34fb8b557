/*
 * Takes a request from its start to the end of the agent's program: a turn in the slot, the wait
 * for the agent before, the bridge, the diagnostics, the cleaned prompt, then the program itself.
 * Output and changes of status reach the page through the `RepairRun`, which also holds the signal
 * that ends the waiting steps. `start` returns while the program still works, and the rest goes on
 * behind it.
 */
import type { RepairStartRequest } from '#bridge/table.ts';
import type { AgentSlot } from '#main/agents/agent-slot.ts';
import type { AgentPrograms } from '#main/agents/processes/agent-programs.ts';
import { runAgent, type AgentEnd } from '#main/agents/processes/run-agent.ts';
import { findOwnSecrets, type SecretPlaces } from '#main/backend/own-secrets.ts';
import { unlessAborted } from '#shared/utils/unless-aborted.ts';
import { withoutSecrets } from '#shared/utils/held-secrets.ts';
import type { RepairAgentEvent, RepairRunState } from '#shared/wire/agents.ts';
import { startRepairApiBridge, type AppControls, type RepairBridge, type RepairBridgeOptions } from './api-bridge.ts';
import { CONTEXT_VARIABLE } from './bridge-files.ts';
import { liveDiagnostics } from './diagnostics.ts';
import { repairArguments } from './launch-args.ts';
import { PlainOutput } from './plain-output.ts';
import { ReadableEvents } from './readable-events.ts';
import { repairPrompt } from './repair-prompt.ts';
import { RepairRun } from './repair-run.ts';
import { usesAppWorkspace, type SourceWorkspace } from './workspace.ts';

export interface RepairServices extends SecretPlaces, Pick<RepairBridgeOptions, 'mayCall'> {
  programs: AgentPrograms;
  slot: AgentSlot;
  source: SourceWorkspace;
  controls: AppControls;
  toolServer: readonly [program: string, script: string];
  tempRoot: string;
  /** Of the host's own process, as text. */
  recentErrors: () => string;
  push: (event: RepairAgentEvent) => void;
}

interface RepairTask {
  request: RepairStartRequest;
  /** Undefined: the run works through the application alone. */
  sources: string | undefined;
  /** The agent before has gone. */
  free: Promise<unknown>;
}

/** Has agents operate and mend the application, one run after the other. */
export class RepairRuns {
  readonly #around: RepairServices;
  /**
   * Kept after its end, so that `state` can still tell its output, until the next start replaces
   * it.
   */
  #run: RepairRun | undefined;
  /**
   * The bridge opened last. `stop` and the end of the run may both close it.
   */
  #bridge: RepairBridge | undefined;

  constructor(around: RepairServices) {
    this.#around = around;
  }

  async state(): Promise<RepairRunState> {
    const workspacePath = await this.#around.source.path();
    return {
      status: 'idle',
      output: '',
      ...this.#run?.facts,
      workspaceAvailable: workspacePath !== undefined,
      ...(workspacePath !== undefined && { workspacePath }),
    };
  }

  /** Resolves once the agent is at work, or the run was stopped before. */
  async start(request: RepairStartRequest): Promise<{ sessionId: string }> {
    // Stands before the `try`: if no turn is given, there is none to end.
    const turn = this.#around.slot.take();
    try {
      const sources = await this.#sourcesFor(request);
      const run = new RepairRun(request, this.#around.push);
      // Set before the wait for the agent before, so that `stop` also reaches a run that is still
      // waiting.
      this.#run = run;
      run.stopped.addEventListener('abort', turn.leaving);
      // Settles once. A failure before the program is launched rejects `start`; after `started`, a
      // later failure shows only in the state of the run. The turn ends when everything is over,
      // not when `start` returns.
      await new Promise<void>((started, failed) => {
        this.#carryOut(run, { request, sources, free: turn.free }, started).finally(turn.end).then(started, failed);
      });
      return { sessionId: run.sessionId };
    } catch (error) {
      // Needed for failures before `#carryOut`, such as a missing checkout. After a failure inside
      // it, this is a second call.
      turn.end();
      throw error;
    }
  }

  /** The way to the application is closed at once, the program given a moment to end. */
  async stop(): Promise<void> {
    if (this.#run?.facts.status !== 'running') return;
    // Comes before the closing of the bridge, so that errors caused by the closing find the run
    // already stopped and don't make it "failed".
    this.#run.stop();
    await this.#bridge?.close();
  }

  async #sourcesFor(request: RepairStartRequest): Promise<RepairTask['sources']> {
    const checkout = await this.#around.source.check();
    if (usesAppWorkspace(request, checkout !== undefined)) return undefined;
    if (checkout === undefined) throw new Error('A writable Ondrelle source checkout is required');
    return checkout;
  }

  async #carryOut(run: RepairRun, task: RepairTask, started: () => void) {
    let end: AgentEnd;
    try {
      await unlessAborted(task.free, run.stopped);
      end = await this.#lendAndRun(run, task, started);
    } catch (error) {
      run.end(false);
      // A stop isn't an error for the caller: `start` then resolves with the session id.
      if (run.stopped.aborted) return;
      throw error;
    }
    // Code 0 gives "complete" and code 2 "failed" with 2; a null code gives "failed" without an
    // exit code.
    run.end(end.code === 0, end.code ?? undefined);
  }

  async #lendAndRun(run: RepairRun, { request, sources }: RepairTask, started: () => void): Promise<AgentEnd> {
    const { programs } = this.#around;
    const { agent, mode } = request;
    const { stopped } = run;
    const app = sources === undefined;
    const command = await programs.find(agent);
    // Checked before `command`, so that a stopped run doesn't complain of a missing program.
    stopped.throwIfAborted();
    if (!command) throw new Error('That repair agent is not installed');
    const bridge = await startRepairApiBridge({ ...this.#around, mode, toolsOnly: app });
    this.#bridge = bridge;
    try {
      const diagnostics = await unlessAborted(liveDiagnostics(this.#around), stopped);
      // A prompt goes to a program of somebody else, and to its maker.
      const secrets = await findOwnSecrets(this.#around);
      const clean = (text: string) => withoutSecrets(text, secrets);
      const prompt = repairPrompt({ request, app, diagnostics, clean });
      const fromFile = agent === 'opencode';
      if (fromFile) await bridge.writePrompt(prompt);
      const childEnv = await programs.environment({
        NO_COLOR: '1',
        FORCE_COLOR: '0',
        [CONTEXT_VARIABLE]: bridge.files.context,
        ...(agent === 'opencode' && { OPENCODE_CONFIG: bridge.files.openCode }),
      });
      // No `await` follows until the abort listener is attached, so a stop can't slip in between
      // and leave the program running.
      stopped.throwIfAborted();

      const events = agent === 'codex' ? new PlainOutput() : new ReadableEvents();
      const program = runAgent({
        command,
        args: repairArguments(agent, { mode, app, files: bridge.files }),
        cwd: sources ?? bridge.files.folder,
        env: childEnv,
        ...(!fromFile && { input: prompt }),
        // Error output goes around `events`, so it can't get into a line that is only half
        // received.
        onOutput: (text, stream) => run.append(stream === 'stdout' ? events.add(text) : text),
        onProblem: (message) => run.append(`\n${message}\n`),
      });
      stopped.addEventListener('abort', () => program.stop());
      started();
      const end = await program.ended;
      // Brings out a last line that came without a line break.
      run.append(events.end());
      return end;
    } finally {
      await bridge.close();
    }
  }
}
