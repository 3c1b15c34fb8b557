import { randomUUID } from 'node:crypto';
import { readFile, rename, rm, rmdir, stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export interface CleanupPlan {
  paths: { path: string; kind: 'app' | 'models' }[];
  /** Folders that go once nothing is in them, and links that lead nowhere then. */
  emptied?: string[];
}

const OWNER_MS = 120_000;
/** A new start of the application takes longer to reach its folder. */
const LOOK_MS = 5;

/** Removes what the plan lists, after the process that wrote it has ended; if that lives on, nothing is touched. */
export async function cleanUp(owner: number, planFile: string): Promise<void> {
  const { paths, emptied = [] } = JSON.parse(await readFile(planFile, 'utf8')) as CleanupPlan;
  await rm(planFile);
  if (!paths.every(({ path }) => isAbsolute(path)) || !(await hasEnded(owner))) return;
  // Whoever starts the application again makes these folders anew, long before the old ones are removed.
  const aside = await Promise.all(paths.map(({ path }) => putAside(path)));
  for (const path of aside) {
    await rm(path, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 }).catch(() => {});
  }
  for (const path of emptied) await rmdir(path).catch(() => removeDeadLink(path));
}

/** Gives where it lies now: something that is still in use can't be renamed on every system. */
async function putAside(path: string): Promise<string> {
  const aside = `${path}.deleted-${randomUUID().slice(0, 8)}`;
  return rename(path, aside).then(
    () => aside,
    () => path,
  );
}

async function removeDeadLink(path: string): Promise<void> {
  const leads = await stat(path).then(
    () => true,
    (error: NodeJS.ErrnoException) => error.code !== 'ENOENT',
  );
  if (!leads) await rm(path, { force: true }).catch(() => {});
}

async function hasEnded(pid: number): Promise<boolean> {
  for (const deadline = Date.now() + OWNER_MS; Date.now() < deadline; await sleep(LOOK_MS)) {
    try {
      process.kill(pid, 0);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ESRCH') return true;
    }
  }
  return false;
}
