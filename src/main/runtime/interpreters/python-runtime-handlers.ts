/*
 * Answers the page's requests about which Python runs the backend: searching, checking, taking one
 * into use and installing what it lacks. A picked or discovered interpreter is run once as a check
 * and staged under a token, and later steps start from that token. Confirming checks again, saves
 * the selection and has the backend run anew. For a repair, planning gives a second kind of token,
 * which the installation spends before it hands out a fresh selection token.
 */
import { isAbsolute, resolve } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { Maintenance } from '#main/backend/maintenance.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { KnownFailure, refusal } from '#shared/utils/known-failure.ts';
import type {
  PythonDiscovery,
  PythonRepairOutput,
  PythonRepairPlan,
  PythonRuntimeCheck,
} from '#shared/wire/python-runtime.ts';
import type { Caller, ShellDialogs } from '#shell/port.ts';
import { discoverPythonRuntimes } from './discovery.ts';
import { hasPythonBackend } from '#main/backend/python-backend.ts';
import { installPackages } from './install-packages.ts';
import type { PythonRuntimeSelection } from './selection.ts';
import { StagedTokens } from './staged-tokens.ts';
import { validatePythonRuntime, type PythonCheckHost } from './validate-python.ts';

/**
 * Counted in characters of the string. The end is what is kept, because after a failed
 * installation the error stream and the message come last.
 */
const KEPT_OUTPUT = 4000;

export interface PythonRuntimeNeeds {
  selection: PythonRuntimeSelection;
  host: PythonCheckHost;
  builtIn: boolean;
  /** Has the backend run as it was chosen. */
  runSelected: () => Promise<void>;
  /**
   * A function, because the maintenance is created only after these handlers are registered.
   */
  maintenance: () => Maintenance;
  dialogs: ShellDialogs;
  push: (output: PythonRepairOutput) => void;
  /** A check that still runs must not outlive the application. */
  quit: AbortSignal;
}

/** The way of an interpreter of the user's own from its discovery into use. The page hands back the tokens it was given. */
export function pythonRuntimeHandlers(needs: PythonRuntimeNeeds): BridgeHandlers['backend'] {
  const { selection, host, builtIn, runSelected, dialogs } = needs;
  const selections = new StagedTokens<{ pythonPath: string; validated: boolean }>();
  const repairs = new StagedTokens<PythonRepairPlan>();
  // Shared by all callers and replaced after a search, so before the first one no path counts as
  // discovered.
  let discovered = new Set<string>();
  let search: Promise<PythonDiscovery> | undefined;

  const validate = (path: string) => validatePythonRuntime(path, host, needs.quit);
  // A failed check gets a token too, since a repair is planned from just such a one. The flag
  // keeps it from being confirmed.
  const stage = (caller: Caller, { pythonPath, ok }: PythonRuntimeCheck) =>
    selections.stage(caller, { pythonPath, validated: ok });
  async function choose(caller: Caller, path: string) {
    const check = await validate(path);
    return { ...check, token: stage(caller, check) };
  }
  /** What was agreed to is done, or nothing. */
  async function stillNeeds(plan: PythonRepairPlan): Promise<PythonRuntimeCheck> {
    const check = await validate(plan.interpreter);
    // An interpreter that needs nothing any more counts as changed too. Plans hold their packages
    // sorted, so the order in which modules were found missing makes no difference here.
    if (check.ok || !isDeepStrictEqual(check.repairPlan, plan)) throw refusal('python_repair_changed');
    return check;
  }

  return {
    getPythonRuntime() {
      const { pythonPath } = selection;
      return {
        selection: pythonPath === null ? null : { pythonPath },
        overrideActive: Boolean(host.env['KESTRANE_BACKEND_CMD']?.trim()),
        ...(builtIn && { builtIn }),
        pythonRuns: hasPythonBackend(host.bundle),
      };
    },
    async choosePythonRuntime(caller, title) {
      const path = await dialogs.open(caller.window, { pick: 'file', ...(title && { title }) });
      return path === null ? { ok: false, canceled: true } : await choose(caller, path);
    },
    async discoverPythonRuntimes() {
      // Calls that come while a search runs share its promise. Clearing it at the end, also after
      // a failure, lets the next call search anew.
      search ??= discoverPythonRuntimes().finally(() => (search = undefined));
      const found = await search;
      const paths = found.candidates.map(({ pythonPath }) => pythonPath);
      // Relative candidates are left out, as resolving would tie them to the working folder.
      // Resolving makes spellings comparable: "/opt/py/../py/bin/python" and "/opt/py/bin/python"
      // are one entry.
      discovered = new Set(paths.filter((path) => isAbsolute(path)).map((path) => resolve(path)));
      return found;
    },
    async useDiscoveredPythonRuntime(caller, path) {
      if (!isAbsolute(path)) throw new Error('Invalid Python runtime path');
      if (!discovered.has(resolve(path))) {
        throw new KnownFailure('Python runtime was not discovered; search again', { kind: 'python_undiscovered' });
      }
      return await choose(caller, path);
    },
    async confirmPythonRuntime(caller, token) {
      // Taking spends the token, so after a failed check, too, the interpreter must be chosen
      // again.
      const staged = selections.take(caller, token);
      if (!staged) throw refusal('python_confirmation_expired');
      if (!staged.validated) throw refusal('python_runtime_not_validated');
      // A token lives for up to ten minutes, in which the environment may have changed, so the
      // staged result alone isn't enough to save it.
      const check = await validate(staged.pythonPath);
      if (check.ok) {
        await selection.save(check.pythonPath);
        await runSelected();
      }
      return check;
    },
    async planPythonRepair(caller, token) {
      const staged = selections.read(caller, token);
      if (!staged) throw refusal('python_selection_expired');
      const check = await validate(staged.pythonPath);
      return check.repairPlan ? { ...check, repairToken: repairs.stage(caller, check.repairPlan) } : check;
    },
    async installPythonRepair(caller, { token, pythonPath, packages, dialog }) {
      // Only read here: whoever cancels the dialog can come back with the same token.
      const plan = repairs.read(caller, token);
      if (!plan) throw refusal('python_repair_expired');
      if (!isDeepStrictEqual({ interpreter: resolve(pythonPath), packages }, plan)) {
        throw refusal('python_repair_changed');
      }
      const before = await stillNeeds(plan);
      const {
        title = 'Install Python dependencies',
        message = 'Install these packages into the selected Python environment?',
        install = 'Install',
        cancel = 'Cancel',
      } = dialog ?? {};
      const answer = await dialogs.ask(caller.window, {
        title,
        message,
        detail: `${plan.interpreter}\n\n${plan.packages.join('\n')}`,
        buttons: [install, cancel],
        preset: 0,
        cancel: 1,
      });
      if (answer !== 0) return { ...before, installed: false, canceled: true, token: stage(caller, before) };

      const { output, failed } = await needs.maintenance().run('maintenance_busy', async (quit) => {
        // Two agreements to one plan may have been given side by side.
        if (!repairs.take(caller, token)) throw refusal('python_repair_expired');
        // Checked once more, because the environment may have changed while the dialog was open.
        await stillNeeds(plan);
        return await installPackages(plan, host, { signal: quit, onOutput: needs.push });
      });
      const check = await validate(plan.interpreter);
      const outputTail = output.slice(-KEPT_OUTPUT);
      // Packages that are now there can let the imports get further and uncover other missing
      // modules. The old repair token is spent, so the next round needs a new one.
      if (!check.ok && check.repairPlan) {
        const repairToken = repairs.stage(caller, check.repairPlan);
        return { ...check, installed: false, repairToken, token: stage(caller, check), outputTail };
      }
      // Both must hold: where pip failed, a passing check still gives no token to confirm with.
      const installed = check.ok && !failed;
      return { ...check, installed, ...(installed && { token: stage(caller, check) }), outputTail };
    },
    async useManagedPython() {
      await selection.clear();
      await runSelected();
      return { ok: true };
    },
  };
}
