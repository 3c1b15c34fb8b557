/*
 * Proves a finished installation by running its own interpreter, and turns a failed import into
 * the most useful error it can find. The Windows ROCm build takes a path of its own and returns
 * early; the others share one import probe, after which a `rocm` build must also show that its
 * PyTorch has ROCm support.
 */
import { runtimeEnvironment, runtimePython } from '#main/backend/runtime-layout.ts';
import { IMPORT_TIMEOUT, importFailure, RUNTIME_IMPORT_PROBE } from './import-probe.ts';
import { incompletePackages } from './incomplete-packages.ts';
import type { PreparedInstallation } from './installation.ts';
import { diagnoseNativeRuntime, missingSystemLibraryError, outdatedSystemLibraryError } from './native-diagnosis.ts';
import { WINDOWS_ROCM_IMPORT_PREFIX, WINDOWS_ROCM_MODULE } from './windows-rocm.ts';

/**
 * `torch.version.hip` is None in a build without ROCm, which makes the exit code 1 and so rejects
 * the run.
 */
const HIP_CHECK = 'import sys, torch; sys.exit(0 if torch.version.hip else 1)';

/** Loads everything that the backend will need. Throws the one cause that a person can do something about. */
export async function verifyRuntime(
  { host, project, run, signal, env, build }: PreparedInstallation,
  uv: string,
): Promise<void> {
  const python = runtimePython(project, host.platform);
  if (build === 'windows-rocm') {
    await run(python, ['-c', WINDOWS_ROCM_IMPORT_PREFIX + RUNTIME_IMPORT_PROBE], project, env, IMPORT_TIMEOUT);
    await run(python, ['-m', WINDOWS_ROCM_MODULE, '--verify-only'], project, env);
    return;
  }
  try {
    await run(python, ['-c', RUNTIME_IMPORT_PROBE], project);
  } catch (error) {
    // A cancelled run rejects as well, and must not be diagnosed as a broken runtime.
    signal.throwIfAborted();
    const diagnosis = await diagnoseNativeRuntime(project, host.platform, run);
    signal.throwIfAborted();
    const { missingSystemLibraries } = diagnosis;
    if (missingSystemLibraries.length > 0) throw missingSystemLibraryError(missingSystemLibraries);
    // Something, such as a virus scanner, has taken files out of uv's cache: it would hand out the rest for ever.
    const incomplete = await incompletePackages(runtimeEnvironment(project));
    // A cleaning that fails is ignored, so that it can't hide the import error thrown next.
    if (incomplete.length > 0) await run(uv, ['cache', 'clean', ...incomplete], project, env).catch(() => {});
    throw outdatedSystemLibraryError(error, diagnosis) ?? importFailure(error);
  }
  if (build !== 'rocm') return;
  await run(python, ['-c', HIP_CHECK], project).catch(() => {
    signal.throwIfAborted();
    throw new Error(
      'The ROCm setup installed a PyTorch build without ROCm support. Check that KESTRANE_TORCH_INDEX points at a ' +
        'ROCm wheel index, then run setup again.',
    );
  });
}
