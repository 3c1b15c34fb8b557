import type { RuntimeHost } from '#main/runtime/host.ts';
import { installRuntime } from '#main/runtime/install/install-runtime.ts';
import type { Installation } from '#main/runtime/install/installation.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { StandIns } from './stand-ins.ts';

/**
 * These parts survive JSON, which is how `install-alone.mjs` receives them.
 */
export type Outside = Pick<StandIns, 'env' | 'sources' | 'bundle'>;

/** This machine, as an installation sees it. */
export const hostOf = ({ env }: Outside, more: NodeJS.ProcessEnv = {}): RuntimeHost => ({
  env: { ...process.env, ...env, ...more },
  platform: process.platform,
  arch: process.arch,
  home: '/nonexistent',
});

/**
 * Takes first what holds for the whole installation, then each command. A command's own variables
 * win over the host's, and it has a minute unless it names another limit.
 */
export const plainRunner =
  ({ env: hostEnv }: RuntimeHost, signal: AbortSignal, line: (text: string) => void): Runner =>
  (command, args, cwd, env, { timeoutMs = 60_000, quiet = false } = {}) =>
    runProgram(
      command,
      args,
      cwd,
      { ...hostEnv, ...env },
      {
        timeoutMs,
        signal,
        captureStderr: quiet,
        onOutput: (text) => text.split('\n').filter(Boolean).forEach(line),
      },
    );

/** Installs a runtime with the stand-ins; gives the phases, and everything that was logged or printed. */
export async function install(outside: Outside, project: string, changes: Partial<Installation> = {}) {
  // Both are taken out beforehand because the runner needs the same ones as the installation. A
  // `phase` among the changes replaces the collector, and `phases` then stays empty.
  const { signal = new AbortController().signal, host = hostOf(outside) } = changes;
  const lines: string[] = [];
  const phases: string[] = [];
  await installRuntime({
    host,
    sources: outside.sources,
    bundle: outside.bundle,
    project,
    run: plainRunner(host, signal, (line) => lines.push(line)),
    signal,
    region: 'global',
    phase: (name) => phases.push(name),
    downloads: { log: (line) => lines.push(line), step() {}, due() {}, transfer() {}, pypiHost() {} },
    ...changes,
  });
  return { phases, lines };
}
