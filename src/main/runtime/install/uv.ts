import { createHash } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isFile } from '#main/files/facts.ts';
import { downloadUvInstallScript } from '#main/runtime/download/uv-install-script.ts';
import { renameWithRetry } from '#node/files/rename-with-retry.ts';
import type { Installation, PreparedInstallation } from './installation.ts';

const tools = (project: string) => join(project, '.tools');
const program = (platform: NodeJS.Platform) => (platform === 'win32' ? 'uv.exe' : 'uv');

/** A uv that is too old refuses the first of these words that it doesn't know; any other only explains them. */
const NEEDED = ['python', 'install', '--managed-python', '--no-bin', '--no-registry', '--help'];
const ANSWER_MS = 60_000;

/** The uv that an installation brings for itself when the machine has none. */
const privateUv = (project: string, platform: NodeJS.Platform): string => join(tools(project), program(platform));

/** The machine's own uv, or the one of an earlier attempt, if it can do what is needed here. */
export async function findUsableUv({ host, project, run, signal, uv }: Installation): Promise<string | undefined> {
  const own = privateUv(project, host.platform);
  for (const candidate of [uv, (await isFile(own)) ? own : undefined]) {
    if (!candidate) continue;
    const usable = await run(candidate, NEEDED, project, undefined, { quiet: true, timeoutMs: ANSWER_MS }).then(
      () => true,
      () => false,
    );
    signal.throwIfAborted();
    if (usable) return candidate;
  }
  return undefined;
}

/** Fetches uv with its own installer, which changes nothing outside the project. */
export async function fetchPrivateUv({
  host,
  sources,
  project,
  run,
  signal,
  env,
}: PreparedInstallation): Promise<string> {
  const windows = host.platform === 'win32';
  const [kind, digest] = windows ? ['ps1', sources.uvInstallerPs1] : ['sh', sources.uvInstallerSh];
  const url = `${sources.uvInstallers}/uv/${sources.uvVersion}/install.${kind}`;
  const text = await downloadUvInstallScript(url, env, signal);
  if (createHash('sha256').update(text).digest('hex') !== digest.toLowerCase()) {
    throw new Error('uv installer download failed (its content is not what was published)');
  }
  const folder = tools(project);
  const script = join(folder, `install.${kind}`);
  await mkdir(folder, { recursive: true });
  await writeFile(script, text);
  signal.throwIfAborted();

  // Put into its place when it is whole: one that is cut off would be taken for a uv ever after.
  const incoming = join(folder, 'incoming');
  await rm(incoming, { recursive: true, force: true });
  const [command, ...args] = windows
    ? ['powershell.exe', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File', script]
    : ['sh', script];
  await run(command!, args, project, { ...env, UV_UNMANAGED_INSTALL: incoming, UV_NO_MODIFY_PATH: '1' });
  const uv = privateUv(project, host.platform);
  await renameWithRetry(join(incoming, program(host.platform)), uv);
  await rm(incoming, { recursive: true, force: true });
  return uv;
}
