import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runtimeEnvironment, runtimePython } from '#main/backend/runtime-layout.ts';
import { isFile } from '#main/files/facts.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { normalizeLockHosts } from '#main/runtime/download/pypi-mirror.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import type { RunError } from '#main/runtime/runner.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import { IMPORT_TIMEOUT, lastImportAttempted, RUNTIME_IMPORT_PROBE } from './import-probe.ts';
import { dependencyStamp, runtimeIncomplete, RUNTIME_READY_MARKER } from './markers.ts';
import { torchBuild, type TorchBuild } from './torch-build.ts';
import { resolveTorchVariant } from './torch-variant.ts';
import {
  isolatedPythonEnv,
  WINDOWS_ROCM_IMPORT_PREFIX,
  windowsRocmReady,
  windowsRocmRecipeMatches,
} from './windows-rocm.ts';

const MAX_DETAIL = 300;
const ROCM_FAILED = 'Windows ROCm verification failed; run setup again and inspect its output.';

export interface RuntimeCheck {
  host: RuntimeHost;
  sources: RuntimeSources | undefined;
  /** The backend's sources of this application. */
  bundle: string;
  project: string;
  /** Told in one line why the answer is no, when a program said why. */
  onFailure?: ((detail: string) => void) | undefined;
}

/**
 * Whether the backend can run in this project as it is. Fetches and changes nothing. Throws only a
 * `RuntimeLaunchRefusedError`, when the system would not start the interpreter.
 */
export async function runtimeProjectReady(check: RuntimeCheck): Promise<boolean> {
  const { host, bundle, project, onFailure } = check;
  const build = chosenBuild(host, onFailure);
  if (!build || !(await fitsSources(check, build).catch(() => false))) return false;
  if (build === 'windows-rocm' && !(await windowsRocmRecipeMatches(bundle, project).catch(() => false))) {
    onFailure?.(ROCM_FAILED);
    return false;
  }
  return await runtimeDependenciesReady(host, project, build, onFailure);
}

/** The same of an environment that this application has not made. */
export async function dependenciesLoad(
  host: RuntimeHost,
  project: string,
  onFailure: (detail: string) => void,
): Promise<boolean> {
  const build = chosenBuild(host, onFailure);
  return build !== undefined && (await runtimeDependenciesReady(host, project, build, onFailure));
}

function chosenBuild(host: RuntimeHost, onFailure: RuntimeCheck['onFailure']): TorchBuild | undefined {
  try {
    return torchBuild(host);
  } catch (error) {
    onFailure?.((error as Error).message);
    return undefined;
  }
}

/** Whether the runtime was made from what this application ships: by its own mark, or by the same files. */
async function fitsSources({ host, sources, bundle, project }: RuntimeCheck, build: TorchBuild): Promise<boolean> {
  if (await runtimeIncomplete(project)) return false;
  const needed = [runtimePython(project, host.platform), join(runtimeEnvironment(project), 'pyvenv.cfg')];
  if (!(await Promise.all(needed.map(isFile))).every(Boolean)) return false;

  const { explicit, variant } = resolveTorchVariant(host);
  const marker = await readFile(join(project, RUNTIME_READY_MARKER), 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return undefined;
    throw error;
  });
  if (marker !== undefined) {
    const accepted = [await dependencyStamp(bundle, build)];
    // The larger build runs on a machine without its graphics card, too: only a choice makes up for a new download.
    if (build === 'cpu' && !explicit) accepted.push(await dependencyStamp(bundle, 'default'));
    return accepted.includes(marker);
  }
  // An earlier edition left no mark.
  if (explicit && variant !== 'default') return false;
  const read = (name: string) => Promise.all([bundle, project].map((folder) => readFile(join(folder, name), 'utf8')));
  const [shippedProject, installedProject] = await read('pyproject.toml');
  const locks = await read('uv.lock');
  const [shipped, installed] = sources ? locks.map((lock) => normalizeLockHosts(lock, sources)) : locks;
  return shippedProject === installedProject && shipped === installed;
}

/** Whether everything that the backend lives from loads. A slow machine is no broken runtime. */
async function runtimeDependenciesReady(
  host: RuntimeHost,
  project: string,
  build: TorchBuild,
  onFailure: RuntimeCheck['onFailure'],
): Promise<boolean> {
  const windowsRocm = build === 'windows-rocm';
  if (windowsRocm && !(await windowsRocmReady(host, project))) {
    onFailure?.(ROCM_FAILED);
    return false;
  }
  const probe = (windowsRocm ? WINDOWS_ROCM_IMPORT_PREFIX : '') + RUNTIME_IMPORT_PROBE;
  try {
    await runProgram(runtimePython(project, host.platform), ['-c', probe], project, isolatedPythonEnv(host), {
      ...IMPORT_TIMEOUT,
      captureStderr: true,
    });
    return true;
  } catch (error) {
    if (error instanceof RuntimeLaunchRefusedError) throw error;
    if ((error as RunError).code === 'ETIMEDOUT' && !windowsRocm) return true;
    onFailure?.(probeFailureDetail(error as RunError));
    return false;
  }
}

/** In Python's own last words, when it has said any. */
function probeFailureDetail({ code, message, stdout, stderr }: RunError): string {
  const lastWords = stderr
    ?.split(/\r?\n/)
    .map((line) => line.trim())
    .findLast(Boolean);
  const why =
    typeof code === 'string' && code !== 'ETIMEDOUT'
      ? `the interpreter could not be started (${code})`
      : message.split('\n', 1)[0]!.trim() || 'unknown error';
  const module = lastWords ? undefined : lastImportAttempted(stdout);
  return scrubText(lastWords ?? why).slice(0, MAX_DETAIL) + (module ? ` (importing ${module})` : '');
}
