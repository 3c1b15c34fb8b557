/*
 * Starts the backend from the Python environment of a source checkout. `prepare` goes through its
 * checks in order: the platform, the interpreter file, then whether the dependencies load, which
 * is skipped while a stamp from an earlier success still matches. It ends with a command to spawn,
 * with an error that tells the user what to do, or with undefined once it has set the board's
 * stage itself. Nothing is installed here; the messages name the setup command instead.
 */
import { join, relative } from 'node:path';
import { runtimeEnvironment, runtimePython } from '#main/backend/runtime-layout.ts';
import type { BackendRuntime } from '#main/backend/runtime-port.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import { projectCommand, type SpawnPlan } from '#main/backend/spawn-plan.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { isFile } from '#main/files/facts.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { asciiSafePthFiles } from '#main/runtime/install/pth-ascii.ts';
import { dependenciesLoad } from '#main/runtime/install/readiness.ts';
import { INTEL_MAC, platformIssue } from '#main/runtime/setup/platform-issue.ts';
import { devProbeStamped, writeDevProbeStamp } from './probe-stamp.ts';

/** Failures that name it are known for what they are (`install-failure.ts`). */
const SETUP = 'npm run setup:api';

/** The environment that whoever works on the backend has made for it in its checkout. */
export class CheckoutRuntime implements BackendRuntime {
  readonly #supervisor: Pick<BackendSupervisor, 'board' | 'link' | 'log'>;
  readonly #root: string;
  readonly #host: RuntimeHost;
  readonly #issue: ReturnType<typeof platformIssue>;

  constructor(supervisor: Pick<BackendSupervisor, 'board' | 'link' | 'log'>, root: string, host: RuntimeHost) {
    this.#supervisor = supervisor;
    this.#root = root;
    this.#host = host;
    // Judged once, so that `facts` and `prepare` can't disagree about the host.
    this.#issue = platformIssue(host);
  }

  facts(): SetupFacts {
    // Other issues aren't told here; they come up as an error from `prepare`.
    return this.#issue === 'unsupported_platform' ? { setupIssue: this.#issue } : {};
  }

  async prepare(): Promise<SpawnPlan | undefined> {
    const { board, link, log } = this.#supervisor;
    const root = this.#root;
    if (this.#issue === 'unsupported_platform') {
      log.note(
        `${INTEL_MAC} "${SETUP}" cannot install it, either. Connect the app to a Ondrelle backend on another ` +
          'computer, or run the backend on an Apple Silicon Mac, Windows or Linux.',
        'err',
      );
      board.setStage('setup_required', { message: undefined });
      // No error is returned, as the log and the board's stage already carry the outcome.
      return undefined;
    }
    // Whatever issue isn't `unsupported_platform` lands here, so another kind from `platformIssue`
    // would need its own branch before this one.
    if (this.#issue) {
      return {
        error:
          'This is the Intel build of Ondrelle on an Apple Silicon Mac. Open a native arm64 terminal in ' +
          `${root}, delete node_modules and .venv, install again with an arm64 Node.js, run "${SETUP}", ` +
          'then start Ondrelle again.',
      };
    }
    const { platform } = this.#host;
    const python = runtimePython(root, platform);
    const advice = `Open a terminal in ${root}, run "${SETUP}", wait for it to finish, then press Retry.`;
    if (!(await isFile(python))) return { error: await this.#missing(relative(root, python), advice) };

    // Runs before the stamp is compared or written, so that the stamp already counts any change to
    // the package folders. A failure doesn't stop the start.
    await asciiSafePthFiles(runtimeEnvironment(root)).catch(() => {});
    if (!(await devProbeStamped(root, python))) {
      // Stays empty unless the probe reports a detail, so the message reads either "is
      // incomplete." or "is incomplete: detail."
      let failure = '';
      if (!(await dependenciesLoad(this.#host, root, (detail) => (failure = `: ${detail}`)))) {
        return {
          error:
            `The Python environment in ${root} is incomplete${failure}. ${advice} If setup already finished without ` +
            'errors, include this message and the setup output in a bug report.',
        };
      }
      // Reached only after the dependencies have loaded. A failed probe writes no stamp, so that
      // Retry tests them again.
      await writeDevProbeStamp(root, python);
    }
    return projectCommand(root, link.port, platform);
  }

  async letGo(): Promise<boolean> {
    return true;
  }

  repair(): boolean {
    return false;
  }

  async #missing(interpreter: string, advice: string): Promise<string> {
    const missing = `The Python environment in ${this.#root} is missing (no ${interpreter}).`;
    // With a `pyproject.toml` the setup command can help; without one the folder isn't taken for a
    // checkout and the advice is another.
    if (await isFile(join(this.#root, 'pyproject.toml'))) return `${missing} ${advice}`;
    return (
      `${missing} This is not an Ondrelle source checkout: install Ondrelle from its release, or clone the repository ` +
      `and run "${SETUP}" there.`
    );
  }
}
