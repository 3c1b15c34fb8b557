import { spawn, type SpawnOptions } from 'node:child_process';

/** Resolves once the program has started. It outlives this one. */
export async function leaveRunning(
  program: string,
  args: readonly string[],
  options: Pick<SpawnOptions, 'cwd' | 'windowsHide'> = {},
): Promise<void> {
  const child = spawn(program, args, { ...options, detached: true, stdio: 'ignore' });
  await new Promise<void>((resolve, reject) => child.once('spawn', resolve).once('error', reject));
  child.unref();
}
