/*
 * Decides at each start which interpreter serves the backend, and hands the rest to the managed
 * runtime. With a selected interpreter, `prepare` validates it anew and returns either a plan to
 * spawn or a refusal in words. Facts, storage and letting go are answered by the managed runtime
 * in both cases.
 */
import type { BackendLink } from '#main/backend/backend-link.ts';
import type { BackendRuntime } from '#main/backend/runtime-port.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import { UVICORN_ARGS, type SpawnPlan } from '#main/backend/spawn-plan.ts';
import type { PythonRuntimeCheck } from '#shared/wire/python-runtime.ts';
import type { PythonRuntimeSelection } from './selection.ts';
import { validatePythonRuntime, type PythonCheckHost } from './validate-python.ts';

/** `storageAway`: first of all a folder has to be found again, whichever interpreter runs. */
type UsualRuntime = BackendRuntime & { storageAway?: boolean };

/** Runs the backend in the user's own interpreter while one is selected, else in the usual runtime. */
export class ChosenRuntime implements BackendRuntime {
  readonly #managed: UsualRuntime;
  readonly #selection: PythonRuntimeSelection;
  readonly #host: PythonCheckHost;
  readonly #link: Pick<BackendLink, 'port'>;

  constructor(
    managed: UsualRuntime,
    selection: PythonRuntimeSelection,
    host: PythonCheckHost,
    link: Pick<BackendLink, 'port'>,
  ) {
    this.#managed = managed;
    this.#selection = selection;
    this.#host = host;
    this.#link = link;
  }

  facts(): SetupFacts {
    return this.#managed.facts();
  }

  async prepare(attempt: AbortSignal): Promise<SpawnPlan | undefined> {
    const python = this.#selection.pythonPath;
    // The selection is read on each call, so a change takes effect at the next start. A storage
    // folder that is away goes first, even while an interpreter is selected.
    if (python === null || this.#managed.storageAway) return await this.#managed.prepare(attempt);
    const check = await validatePythonRuntime(python, this.#host, attempt);
    if (!check.ok) return { error: refusal(check) };
    // `-B` keeps Python from writing bytecode into the bundle, which is the working directory so
    // that `-m` finds modules there.
    return { argv: [python, '-B', '-m', ...UVICORN_ARGS, '--port', String(this.#link.port)], cwd: this.#host.bundle };
  }

  get storage(): string | undefined {
    return this.#managed.storage;
  }

  useStorage(root: string): void {
    this.#managed.useStorage?.(root);
  }

  letGo(why: 'restart' | 'quit'): Promise<boolean> {
    return this.#managed.letGo(why);
  }

  /** What the user has put together is theirs to mend. */
  repair(): boolean {
    // While an interpreter is selected this is false, and the managed repair is not even called.
    return this.#selection.pythonPath === null && this.#managed.repair();
  }
}

/**
 * Version 3.9 without `torch` and without a detail gives "not compatible (Python 3.9). Missing
 * modules: torch. Validation failed."
 */
function refusal({ version, missingModules = [], detail }: PythonRuntimeCheck): string {
  const which = version === undefined ? '' : ` (Python ${version})`;
  const missing = missingModules.length > 0 ? ` Missing modules: ${missingModules.join(', ')}.` : '';
  return (
    `The selected Python runtime is not compatible${which}.${missing} ${detail ?? 'Validation failed.'} ` +
    'Select another interpreter or return to the managed runtime.'
  );
}
