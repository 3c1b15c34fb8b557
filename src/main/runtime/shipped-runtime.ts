/*
 * Serves a backend whose Python comes with the application: nothing is installed, so preparing
 * only builds the command line. Whether the platform is supported is decided once at construction,
 * and both the facts and the preparation follow that one answer.
 */
import type { BackendRuntime } from '#main/backend/runtime-port.ts';
import { UVICORN_ARGS, type LaunchCommand } from '#main/backend/spawn-plan.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import { bundledPython } from './bundled-runtime.ts';
import { INTEL_MAC, platformIssue } from './setup/platform-issue.ts';

/** The runtime of a store's edition, which may run nothing but what it came with. */
export class ShippedRuntime implements BackendRuntime {
  readonly #supervisor: Pick<BackendSupervisor, 'board' | 'link' | 'log'>;
  readonly #resources: string;
  readonly #issue = platformIssue(process);

  constructor(supervisor: Pick<BackendSupervisor, 'board' | 'link' | 'log'>, resources: string) {
    this.#supervisor = supervisor;
    this.#resources = resources;
  }

  facts(): SetupFacts {
    return this.#issue ? { setupIssue: 'unsupported_platform' } : {};
  }

  async prepare(): Promise<LaunchCommand | undefined> {
    const { board, link, log } = this.#supervisor;
    if (this.#issue) {
      log.note(
        `${INTEL_MAC} Connect the app to a Ondrelle backend on another computer, or use the Apple Silicon build on an ` +
          'Apple Silicon Mac.',
        'err',
      );
      // The explanation goes to the log, while the stage carries no message; the facts name the
      // issue. Undefined means that there is no command to launch.
      board.setStage('setup_required', { message: undefined });
      return undefined;
    }
    const python = bundledPython(this.#resources);
    // `-s` keeps the user's own site-packages out, and `-B` keeps Python from writing bytecode
    // files beside the shipped modules.
    return { argv: [python, '-s', '-B', '-m', ...UVICORN_ARGS, '--port', String(link.port)], cwd: this.#resources };
  }

  async letGo(): Promise<boolean> {
    return true;
  }

  repair(): boolean {
    return false;
  }
}
