import { createHash } from 'node:crypto';
import { readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { isReachable } from '#main/files/facts.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import type { TorchBuild } from './torch-build.ts';

/** Exists while an installation runs, and after one that was cut off. */
export const RUNTIME_INSTALLING_MARKER = '.runtime-installing';
/** Holds the stamp of what a finished runtime was made from. */
export const RUNTIME_READY_MARKER = '.runtime-ready';
/** The user has ended the installation: it goes on at their word only, also after a new start. */
const RUNTIME_CANCELLED_MARKER = '.runtime-cancelled';
/** Names the build of PyTorch that the last finished installation has made. */
const RUNTIME_TORCH_MARKER = '.runtime-torch';

/** Names the layout of a runtime. With another text every runtime of before is installed anew. */
const RUNTIME_SCHEMA = 'ondrelle-runtime-2';
const REMOVAL_ATTEMPTS = 5;
const REMOVAL_PAUSE_MS = 200;

/** Whether a folder with these names in it was ever a runtime, or was to become one. */
export const leavesRuntimeMark = (names: readonly string[]): boolean =>
  [RUNTIME_INSTALLING_MARKER, RUNTIME_READY_MARKER, RUNTIME_TORCH_MARKER].some((mark) => names.includes(mark));

type InstallMarkerState = 'none' | 'active' | 'unknown';

/** Whether an installation has begun here and not ended. */
export async function installMarkerState(project: string): Promise<InstallMarkerState> {
  const marker = join(project, RUNTIME_INSTALLING_MARKER);
  try {
    const installing = await stat(marker);
    if (!installing.isFile()) return 'unknown';
    const ready = await stat(join(project, RUNTIME_READY_MARKER)).catch(() => undefined);
    if (!ready?.isFile() || ready.mtimeMs < installing.mtimeMs) return 'active';
    // The installation has ended well, and only this file could not be removed then.
    await rm(marker).catch(() => {});
    return 'none';
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? 'none' : 'unknown';
  }
}

export const runtimeIncomplete = async (project: string): Promise<boolean> =>
  (await installMarkerState(project)) !== 'none';
export const runtimeInstallInterrupted = async (project: string): Promise<boolean> =>
  (await installMarkerState(project)) === 'active';

/** Without a project there is nothing that could go on by itself. */
export const markCancelled = (project: string): Promise<void> =>
  replaceFile(join(project, RUNTIME_CANCELLED_MARKER), new Date().toISOString()).catch(() => {});
export const installationCancelled = (project: string): Promise<boolean> =>
  isReachable(join(project, RUNTIME_CANCELLED_MARKER));
export const forgetCancelled = (project: string): Promise<void> =>
  rm(join(project, RUNTIME_CANCELLED_MARKER), { force: true });

export const installedTorchBuild = (project: string): Promise<string | undefined> =>
  readFile(join(project, RUNTIME_TORCH_MARKER), 'utf8').then(
    (text) => text.trim(),
    () => undefined,
  );

/** Whether an installation has ever ended well here, however many were begun since. */
export const runtimeWasReady = async (project: string): Promise<boolean> =>
  (await installedTorchBuild(project)) !== undefined || (await isReachable(join(project, RUNTIME_READY_MARKER)));

/** From here on the runtime counts as unfinished, whatever ends the installation. */
export async function markInstalling(project: string): Promise<void> {
  await replaceFile(join(project, RUNTIME_INSTALLING_MARKER), new Date().toISOString());
  await rm(join(project, RUNTIME_READY_MARKER), { force: true });
  await forgetCancelled(project);
}

export async function markReady(project: string, build: TorchBuild, stamp: string): Promise<void> {
  await replaceFile(join(project, RUNTIME_TORCH_MARKER), build);
  await replaceFile(join(project, RUNTIME_READY_MARKER), stamp);
  for (let attempt = 1; ; attempt++) {
    try {
      return await rm(join(project, RUNTIME_INSTALLING_MARKER), { force: true });
    } catch {
      // The newer marker already says that it is out of date.
      if (attempt === REMOVAL_ATTEMPTS) return;
      await sleep(REMOVAL_PAUSE_MS);
    }
  }
}

/** What a Windows runtime for AMD's cards depends on besides the lock. */
export const windowsRocmStamp = async (folder: string): Promise<Buffer> =>
  Buffer.concat([
    Buffer.from(':python=cp312:win-amd64:'),
    await readFile(join(folder, 'scripts/windows-rocm-recipe.json')),
  ]);

/** Changes with everything that a runtime is made from, so that one made from something else is told apart. */
export async function dependencyStamp(bundle: string, build: TorchBuild): Promise<string> {
  const hash = createHash('sha256').update(RUNTIME_SCHEMA);
  if (build !== 'default') hash.update(build === 'cpu' ? ':torch=cpu' : ':torch=rocm');
  if (build === 'windows-rocm') hash.update(await windowsRocmStamp(bundle));
  for (const name of ['pyproject.toml', 'uv.lock']) hash.update(await readFile(join(bundle, name)));
  return hash.digest('hex');
}
