/*
 * Finds out whether a Python can run the backend by having it run a probe script in the folder of
 * the backend's sources and reading the marked lines it prints. The path is looked at first, so
 * that nothing is started for a folder or a missing file. A probe that ends well yields the
 * version; the output of a failed one is searched for the import that broke and the missing
 * modules, from which a repair plan may follow.
 */
import { mkdir, mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';
import { IMPORT_TIMEOUT } from '#main/runtime/install/import-probe.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import type { RunError } from '#main/runtime/runner.ts';
import type { RuntimeSetupOptions } from '#main/runtime/setup/options.ts';
import type { PythonRuntimeCheck } from '#shared/wire/python-runtime.ts';
import { buildPythonRepairPlan, isVenvInterpreter } from './repair-plan.ts';
import { pythonTooOld } from './python-version.ts';
import { sanitizedPythonEnvironment } from './sanitized-environment.ts';
import { readProbe, SELECTED_RUNTIME_PROBE } from './selected-runtime-probe.ts';

/** This machine, and the backend's sources that an interpreter must be able to run. */
export type PythonCheckHost = Pick<RuntimeSetupOptions, 'env' | 'platform' | 'bundle'>;

/** Why there is nothing at this path that could be asked. */
async function fileProblem(path: string): Promise<string | undefined> {
  if (!isAbsolute(path)) return 'interpreter_not_found';
  try {
    // Follows symbolic links, so the linked interpreter of a virtual environment counts as a file.
    return (await stat(path)).isFile() ? undefined : 'interpreter_not_file';
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // ENOTDIR means that a file stands where the path needs a folder, so nothing can lie there
    // either.
    return code === 'ENOENT' || code === 'ENOTDIR' ? 'interpreter_not_found' : 'interpreter_not_readable';
  }
}

/**
 * Has the interpreter load all that the backend lives from, away from the network and from the user's data. Never
 * rejects: what is wrong with the interpreter is the answer.
 */
export async function validatePythonRuntime(
  path: string,
  host: PythonCheckHost,
  signal?: AbortSignal,
): Promise<PythonRuntimeCheck> {
  const pythonPath = resolve(path);
  // Gets the path as it was given, since a resolved one is absolute in any case and would pass the
  // first test.
  const problem = await fileProblem(path);
  if (problem) return { ok: false, pythonPath, detail: problem };

  const sandbox = await mkdtemp(join(tmpdir(), 'ondrelle-runtime-probe-'));
  try {
    const output = await runProgram(
      pythonPath,
      ['-c', SELECTED_RUNTIME_PROBE],
      host.bundle,
      sanitizedPythonEnvironment(host.env, host.platform, await sandboxed(sandbox)),
      { captureStderr: true, ...IMPORT_TIMEOUT, signal },
    );
    const { version } = readProbe(output);
    // Exit code 0 doesn't prove a Python: "/bin/true" ends well, too, but prints no version.
    if (version === undefined) return { ok: false, pythonPath, detail: 'version_unavailable' };
    if (pythonTooOld(version)) return { ok: false, pythonPath, version, detail: 'python_version_unsupported' };
    return { ok: true, pythonPath, version };
  } catch (error) {
    return await explain(pythonPath, error as RunError, host.bundle);
  } finally {
    // A failed removal is swallowed, as an error thrown here would take the place of the answer.
    await rm(sandbox, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}

/**
 * These values are laid over the user's own variables of the same names, so caches and temporary
 * files of the probe land in the folder that is removed afterwards.
 */
async function sandboxed(folder: string): Promise<Record<string, string>> {
  const [data, models, temp] = ['data', 'models', 'tmp'].map((name) => join(folder, name)) as [string, string, string];
  await Promise.all([data, models, temp].map((place) => mkdir(place)));
  return {
    HF_HUB_OFFLINE: '1',
    TRANSFORMERS_OFFLINE: '1',
    KESTRANE_DISABLE_FILE_LOG: '1',
    KESTRANE_DATA_DIR: data,
    KESTRANE_CACHE_DIR: models,
    HF_HOME: models,
    HF_HUB_CACHE: models,
    TORCH_HOME: models,
    TMPDIR: temp,
    TMP: temp,
    TEMP: temp,
  };
}

async function explain(
  pythonPath: string,
  { message, stdout = '', stderr = '' }: RunError,
  bundle: string,
): Promise<PythonRuntimeCheck> {
  // The markers come on standard output and Python's tracebacks on standard error, so both are
  // needed. The line break between them keeps patterns that start at a line's beginning working.
  const { version, failedImport, missingModules, repairable } = readProbe(`${stdout}\n${stderr}`);
  let detail = message.split('\n')[0] || 'probe_failed';
  // The version goes first, because an old interpreter stops before any import. With 3.9.6 the
  // probe exits with code 1, and 9 < 11 turns that bare message into the real reason.
  if (version !== undefined && pythonTooOld(version)) detail = 'python_version_unsupported';
  else if (failedImport !== undefined) detail = `missing_or_failed:${failedImport}`;

  // One module without a known package leaves the whole plan undefined, and then all missing
  // modules are reported as unsupported.
  const repairPlan =
    repairable && missingModules.length > 0 && isVenvInterpreter(pythonPath)
      ? await buildPythonRepairPlan(pythonPath, missingModules, bundle)
      : undefined;
  return {
    ok: false,
    pythonPath,
    ...(version !== undefined && { version }),
    detail,
    missingModules,
    ...(repairPlan && { repairPlan }),
    ...(!repairPlan && missingModules.length > 0 && { unsupportedModules: missingModules }),
  };
}
