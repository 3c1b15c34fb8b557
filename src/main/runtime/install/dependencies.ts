/*
 * Takes the project's environment from whatever state it is in to a finished set of packages. It
 * inspects and perhaps discards what is there, syncs from the lock with wheels fetched ahead, then
 * adds a special PyTorch build where one is wanted, and the cuDNN libraries last. The order
 * matters, because each stage runs on what the one before has put into the environment. The abort
 * signal is looked at between stages, and downloads with uv mostly go through one shared retry
 * wrapper.
 */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  runtimeEnvironment,
  runtimePython,
  runtimeUvCache,
  runtimeWheelPrefetchDir,
} from '#main/backend/runtime-layout.ts';
import { syncLockedWithMirror } from '#main/runtime/download/locked-sync.ts';
import { autoPypiMirror, pypiFilesMirror } from '#main/runtime/download/pypi-mirror.ts';
import { retryTransientDownload } from '#main/runtime/download/transient-download.ts';
import { clearPrefetchedWheels, prefetchLockedWheels } from '#main/runtime/download/wheel-prefetch.ts';
import { interpreterCanary } from './canary.ts';
import { installCpuTorch } from './cpu-torch.ts';
import { ensureCudnn8Compat, missingCudnn8 } from './cudnn8.ts';
import type { PreparedInstallation } from './installation.ts';
import { inspectRuntimeInterpreter, managedPythonRequest, NO_ENVIRONMENT, type Inspection } from './interpreter.ts';
import { installedTorchBuild } from './markers.ts';
import { missingSystemLibraryError } from './native-diagnosis.ts';
import { asciiSafePthFiles } from './pth-ascii.ts';
import { replacedTorchDownload, rocmTorchInstallArgs, syncSkipArgs, TORCH_FAMILY } from './torch-build.ts';
import { pruneInterruptedUvDownloads } from './uv-cache.ts';
import { WINDOWS_ROCM_MODULE } from './windows-rocm.ts';

/** Brings the environment to what the lock says, with the build of PyTorch that this machine gets. */
export async function installDependencies(installation: PreparedInstallation, uv: string): Promise<void> {
  const { host, sources, project, run, signal, env, build, downloads } = installation;
  // Failure to rewrite the path files is ignored. It runs before the first inspection of the
  // environment and again at the end, since the installs in between may write new ones.
  const healPaths = () => asciiSafePthFiles(runtimeEnvironment(project)).catch(() => []);
  await healPaths();
  const found = await salvageEnvironment(installation);
  const pythonRequest = managedPythonRequest(host, build);
  if (!found.existingPython) {
    await interpreterCanary(uv, pythonRequest, { project, env, run, signal, log: downloads.log });
  }
  signal.throwIfAborted();
  // What an interrupted installation has fetched is good: only then does the cache keep packages that don't load.
  if (found.repairPackages.length > 0 && !installation.resumed) {
    await run(uv, ['cache', 'clean', ...found.repairPackages], project, env);
    signal.throwIfAborted();
  }

  const syncArgs = await lockedSyncArgs(installation, found, pythonRequest);
  /** Repeats the step after a passing fault; uv never goes on with half a download. */
  const fetching = (step: () => Promise<unknown>) =>
    retryTransientDownload(
      async () => {
        // Runs before each attempt, the first included, so that leftovers of an earlier process
        // are cleared as well as those of the attempt that just failed.
        await pruneInterruptedUvDownloads(runtimeUvCache(project));
        await step();
      },
      signal,
      downloads.log,
    );
  // A torch that needs repair counts as no installed build here, whatever the marker says.
  const installedBuild = found.repairPackages.includes('torch') ? undefined : await installedTorchBuild(project);
  const torch = replacedTorchDownload(build, installedBuild);
  const cudnn8 = await missingCudnn8(host, project, build);
  // Before the sync, PyTorch and cuDNN both stand in the second list. For a special build, PyTorch
  // moves to the first list once the sync is over, while cuDNN stays in the second.
  downloads.step([], [...torch, ...cudnn8]);
  await fetchAndSync(installation, { uv, syncArgs, pythonRequest, fetching });

  const python = runtimePython(project, host.platform);
  if (build !== 'default') downloads.step(torch, cudnn8);
  if (build === 'cpu') {
    await installCpuTorch(installation, { uv, pythonRequest, repair: found.repairPackages, fetching });
  } else if (build === 'rocm') {
    // An empty variable also falls back to the index from the sources, because of || instead of
    // ??.
    const index = host.env['KESTRANE_TORCH_INDEX'] || sources.torchRocmIndex;
    const args = ['pip', 'install', '--python', python, ...rocmTorchInstallArgs(sources, index)];
    await fetching(() => run(uv, args, project, env));
  } else if (build === 'windows-rocm') {
    // Runs with the environment's own interpreter, so it can only work after the sync.
    await fetching(() => run(python, ['-m', WINDOWS_ROCM_MODULE, '--uv', uv], project, env));
  }
  signal.throwIfAborted();

  // Has to follow the PyTorch step: for the default build it asks the installed torch which device
  // it can use, and it changes a library that lies in site-packages.
  await ensureCudnn8Compat(installation, uv);
  await healPaths();
}

/**
 * Decides how much of the old environment is kept. One that isn't whole is deleted only when
 * resuming; otherwise it is returned as found, and its broken packages are repaired one by one.
 * Missing system libraries end the installation here, before any download.
 */
async function salvageEnvironment(installation: PreparedInstallation): Promise<Inspection> {
  const { project, resumed } = installation;
  const found = await inspectRuntimeInterpreter(installation);
  if (found.missingSystemLibraries.length > 0) throw missingSystemLibraryError(found.missingSystemLibraries);
  if (!resumed || found.whole) return found;
  // Packages that were cut off look whole to uv. It makes the environment anew from its cache, without downloads.
  // The retries are for an uv that has outlived the host of before, and for Windows.
  await rm(runtimeEnvironment(project), { recursive: true, force: true, maxRetries: 10 });
  return NO_ENVIRONMENT;
}

async function lockedSyncArgs(
  { host, project, build }: PreparedInstallation,
  { existingPython, repairPackages }: Inspection,
  pythonRequest: string,
): Promise<string[]> {
  // An existing interpreter is kept by its path; without one, uv picks a managed Python that fits
  // the request.
  const python = existingPython
    ? ['--python', runtimePython(project, host.platform)]
    : ['--managed-python', '--python', pythonRequest];
  // Every other build gets these packages from elsewhere, after the sync.
  const elsewhere: readonly string[] = build === 'default' ? [] : TORCH_FAMILY;
  // Each name outside that list gets its own flag: numpy becomes "--reinstall-package", "numpy".
  const repair = repairPackages
    .filter((name) => !elsewhere.includes(name))
    .flatMap((name) => ['--reinstall-package', name]);
  // An unreadable lock ends the installation here, whereas the later prefetch would take it for an
  // empty one.
  const lock = await readFile(join(project, 'uv.lock'), 'utf8');
  const skip = syncSkipArgs(build, await installedTorchBuild(project), lock);
  return ['sync', '--frozen', '--no-dev', ...python, ...repair, ...skip];
}

async function fetchAndSync(
  installation: PreparedInstallation,
  {
    uv,
    syncArgs,
    pythonRequest,
    fetching,
  }: {
    uv: string;
    syncArgs: readonly string[];
    pythonRequest: string;
    fetching: (step: () => Promise<unknown>) => Promise<unknown>;
  },
): Promise<void> {
  const { host, sources, project, run, signal, env, region, effectiveRegion, downloads, requiredBytes } = installation;
  // Only the "auto" region looks for a mirror at this point; any other derives it from the
  // effective region. Null means that no mirror is used.
  const mirror =
    region === 'auto' ? await autoPypiMirror(installation, downloads.log) : pypiFilesMirror(effectiveRegion, sources);
  if (mirror !== null) downloads.pypiHost(new URL(mirror).host);
  const folder = runtimeWheelPrefetchDir(project);
  // Gets the same syncArgs as the real sync, so that uv's dry run plans the same packages. It
  // stands outside the retries: a repeated sync uses these wheels again.
  const wheels = await prefetchLockedWheels({
    host,
    sources,
    uv,
    project,
    folder,
    syncArgs,
    pythonRequest,
    env,
    run,
    signal,
    mirror,
    reserveBytes: requiredBytes,
    callbacks: downloads,
  });
  await fetching(() =>
    syncLockedWithMirror(() => run(uv, syncArgs, project, env), {
      project,
      mirror,
      wheels,
      sources,
      signal,
      callbacks: downloads,
    }),
  );
  signal.throwIfAborted();
  // Reached only after a sync that worked. After a failure or an abort the folder stays for the
  // next installation.
  await clearPrefetchedWheels(folder);
}
