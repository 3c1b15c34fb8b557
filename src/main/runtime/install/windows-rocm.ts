import * as v from 'valibot';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runtimePython } from '#main/backend/runtime-layout.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { installedTorchBuild, windowsRocmStamp } from './markers.ts';

/** The backend brings an installer of its own for AMD's cards on Windows, and this one interpreter fits it. */
export const WINDOWS_ROCM_PYTHON_REQUEST = 'cpython-3.12-windows-x86_64';
export const WINDOWS_ROCM_MODULE = 'backend.core.windows_rocm.install';
export const WINDOWS_ROCM_IMPORT_PREFIX =
  'from backend.core.windows_rocm.runtime import initialize_dll_search; initialize_dll_search(); ';
export const WINDOWS_ROCM_ABI_PROBE = 'from backend.core.windows_rocm.recipe import validate_target; validate_target()';
const VERIFICATION_TIMEOUT_MS = 120_000;

const stands = v.object({ ready: v.literal(true), scope: v.literal('model-free') });

export const windowsRocmInstalled = async (project: string): Promise<boolean> =>
  (await installedTorchBuild(project)) === 'windows-rocm';

/** Whether the runtime was made by the recipe that this application ships. */
export async function windowsRocmRecipeMatches(bundle: string, project: string): Promise<boolean> {
  const [shipped, installed] = await Promise.all([windowsRocmStamp(bundle), windowsRocmStamp(project)]);
  return shipped.equals(installed);
}

/** Of a question to a finished runtime: it reaches no network and sees none of the user's own packages. */
export function isolatedPythonEnv({ env }: Pick<RuntimeHost, 'env'>): NodeJS.ProcessEnv {
  const { PYTHONHOME: _home, PYTHONPATH: _path, ...kept } = env;
  return { ...kept, HF_HUB_OFFLINE: '1', TRANSFORMERS_OFFLINE: '1', PYTHONNOUSERSITE: '1' };
}

/** Asks the backend's own installer whether its work still stands. Throws only when the system refuses to start it. */
export async function windowsRocmReady(host: RuntimeHost, project: string): Promise<boolean> {
  const python = runtimePython(project, host.platform);
  try {
    const output = await runProgram(
      python,
      ['-m', WINDOWS_ROCM_MODULE, '--verify-only'],
      project,
      isolatedPythonEnv(host),
      { timeoutMs: VERIFICATION_TIMEOUT_MS },
    );
    return v.is(stands, valueIn(output.trim().split(/\r?\n/).at(-1)));
  } catch (error) {
    if (error instanceof RuntimeLaunchRefusedError) throw error;
    return false;
  }
}
