import { lstat, readFile, rm, rmdir } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export interface CleanupPlan {
  paths: { path: string; kind: 'app' | 'models' }[];
  /** Folders that go once nothing is in them. */
  emptied?: string[];
}

const OWNER_MS = 120_000;
/** The browser of the application ends a moment after it, and writes until then. */
const QUIET_MS = 1500;
const ROUNDS = 20;

/** Removes what the plan lists, after the process that wrote it has ended; if that lives on, nothing is touched. */
export async function cleanUp(owner: number, planFile: string): Promise<void> {
  const { paths, emptied = [] } = JSON.parse(await readFile(planFile, 'utf8')) as CleanupPlan;
  await rm(planFile);
  if (!paths.every(({ path }) => isAbsolute(path)) || !(await hasEnded(owner))) return;
  for (let round = 0; round < ROUNDS; round++) {
    const left = await Promise.all(paths.map(({ path }) => exists(path)));
    if (round > 0 && !left.includes(true)) break;
    for (const { path } of paths) await rm(path, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
    await sleep(QUIET_MS);
  }
  for (const folder of emptied) await rmdir(folder).catch(() => {});
}

async function hasEnded(pid: number): Promise<boolean> {
  for (const deadline = Date.now() + OWNER_MS; Date.now() < deadline; await sleep(100)) {
    try {
      process.kill(pid, 0);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ESRCH') return true;
    }
  }
  return false;
}

const exists = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );
