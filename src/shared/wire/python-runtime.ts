/** A Python interpreter of the user's own, to run the speech backend with. */

export interface PythonRepairPlan {
  interpreter: string;
  packages: string[];
}

export interface PythonRuntimeCheck {
  ok: boolean;
  pythonPath: string;
  version?: string;
  /** Why it cannot be used. */
  detail?: string;
  missingModules?: string[];
  unsupportedModules?: string[];
  repairPlan?: PythonRepairPlan;
}
/** The token stands for the checked interpreter in the next call. */
export type PythonRuntimeChoice = (PythonRuntimeCheck & { token: string }) | { ok: false; canceled: true };

export interface PythonRuntimeState {
  selection: { pythonPath: string } | null;
  /** A command named by the environment runs instead. */
  overrideActive: boolean;
  /**
   * Without a Python of the user's own, a backend runs that needs none and has another library: a change between the two
   * restarts the application.
   */
  builtIn?: boolean;
  /** The sources of a backend for a Python came with the application: one can be chosen again. */
  pythonRuns: boolean;
}

export interface PythonRepairResult extends PythonRuntimeCheck {
  installed: boolean;
  canceled?: true;
  token?: string;
  repairToken?: string;
  outputTail?: string;
}
export interface PythonRepairOutput {
  text: string;
  stream: 'stdout' | 'stderr';
}

export interface PythonDiscovery {
  candidates: {
    pythonPath: string;
    source: 'path' | 'system' | 'pyenv' | 'conda' | 'uv' | 'venv';
    version?: string;
  }[];
  warnings: { path: string; reason: 'permission_denied' | 'read_error' | 'scan_limit' }[];
  /** Something was left out. */
  partial: boolean;
  scannedRoots: string[];
}
