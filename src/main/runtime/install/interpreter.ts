import { runtimePython } from '#main/backend/runtime-layout.ts';
import { isFile } from '#main/files/facts.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import { IMPORT_TIMEOUT, RUNTIME_IMPORT_PROBE } from './import-probe.ts';
import { diagnoseNativeRuntime } from './native-diagnosis.ts';
import { TORCH_FAMILY, type TorchBuild } from './torch-build.ts';
import { WINDOWS_ROCM_ABI_PROBE, WINDOWS_ROCM_PYTHON_REQUEST } from './windows-rocm.ts';

/** Windows on ARM runs the interpreter for x64, for which the packages exist. */
const emulatesX64 = ({ platform, arch }: RuntimeHost) => platform === 'win32' && arch === 'arm64';

/** What uv is asked for when there is no interpreter yet. */
export function managedPythonRequest(host: RuntimeHost, build: TorchBuild): string {
  if (build === 'windows-rocm') return WINDOWS_ROCM_PYTHON_REQUEST;
  return emulatesX64(host) ? 'cpython-3.11-windows-x86_64' : '3.11';
}

/** What an environment that an earlier installation has left is still good for. */
export interface Inspection {
  /** Its interpreter starts and is the right one. */
  existingPython: boolean;
  /** Everything that was tried loads. */
  whole: boolean;
  /** Packages that are there and don't load. */
  repairPackages: string[];
  /** No package can bring these. */
  missingSystemLibraries: string[];
}

export const NO_ENVIRONMENT: Inspection = {
  existingPython: false,
  whole: false,
  repairPackages: [],
  missingSystemLibraries: [],
};

export async function inspectRuntimeInterpreter({
  host,
  project,
  build,
  run,
  signal,
}: {
  host: RuntimeHost;
  project: string;
  build: TorchBuild;
  run: Runner;
  signal: AbortSignal;
}): Promise<Inspection> {
  const python = runtimePython(project, host.platform);
  if (!(await isFile(python))) return NO_ENVIRONMENT;
  const passes = async (code: string, options?: { timeoutMs: number }) => {
    try {
      await run(python, ['-c', code], project, undefined, options);
      return true;
    } catch {
      signal.throwIfAborted();
      return false;
    }
  };

  const windowsRocm = build === 'windows-rocm';
  if (!(await passes(windowsRocm ? WINDOWS_ROCM_ABI_PROBE : versionCheck(host)))) return NO_ENVIRONMENT;
  const fit: Inspection = { existingPython: true, whole: true, repairPackages: [], missingSystemLibraries: [] };
  if (windowsRocm) {
    // The backend's own installer mends everything else.
    const loads = await passes('import sentencepiece', IMPORT_TIMEOUT);
    return loads ? fit : { ...fit, repairPackages: ['sentencepiece'] };
  }
  if (await passes(RUNTIME_IMPORT_PROBE)) return fit;

  const repairPackages: string[] = [];
  let missingSystemLibraries: string[] = [];
  if (!(await passes(`import ${TORCH_FAMILY.join(', ')}`))) {
    ({ missingSystemLibraries } = await diagnoseNativeRuntime(project, host.platform, run));
    signal.throwIfAborted();
    if (missingSystemLibraries.length === 0) repairPackages.push(...TORCH_FAMILY);
  }
  if (!(await passes('import sentencepiece'))) repairPackages.push('sentencepiece');
  return { existingPython: true, whole: false, repairPackages, missingSystemLibraries };
}

const versionCheck = (host: RuntimeHost) =>
  'import platform, sys; assert sys.version_info[:2] == (3, 11)' +
  (emulatesX64(host) ? '; assert platform.machine().upper() in ("AMD64", "X86_64")' : '');
