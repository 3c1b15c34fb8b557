import { randomUUID } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { CleanupPlan } from '#main/desktop-bridge/cleanup.ts';
import { leaveRunning } from '#node/programs/leave-running.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { UninstallPlan } from './uninstall.ts';

/** Starts the program that removes everything as soon as this process has ended: until then files are in use. */
export async function scheduleUninstallCleanup(
  { targets, emptied }: Pick<UninstallPlan, 'targets' | 'emptied'>,
  { command, temp }: { command: readonly [string, ...string[]]; temp: string },
): Promise<void> {
  if (targets.length === 0) throw refusal('no_cleanup_targets');
  const file = join(temp, `ondrelle-uninstall-${randomUUID()}.json`);
  const plan: CleanupPlan = { paths: targets, emptied };
  await writeFile(file, JSON.stringify(plan), { flag: 'wx', mode: 0o600 });
  try {
    const [program, ...args] = command;
    // Its own folder may be among those that go.
    await leaveRunning(program, [...args, '--cleanup', String(process.pid), file], { cwd: temp, windowsHide: true });
  } catch (error) {
    await rm(file, { force: true });
    throw error;
  }
}
