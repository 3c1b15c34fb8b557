/**
 * Asks the operating system why it refused a program, or where one crashed. Only after a failure was published, only
 * local facts, and a question that fails or takes too long simply adds nothing.
 */
import { readFile } from 'node:fs/promises';
import { posix, win32 } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import { run as runProgram } from '#node/programs/run.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { ifSound, readAs, readKept, soundList } from '#shared/utils/stored.ts';
import type { FaultFacts, TrustFacts } from '#shared/wire/backend.ts';
import { FAULT_PROBE, TRUST_PROBE } from './windows-probes.ts';

const PROBE_TIMEOUT_MS = 4000;
const FAULT_EVENT_SLACK_MS = 1000;
const MAX_NAMES = 5;

export type ProbeRunner = typeof runProbe;

/** Runs a program without a window and gives its output; it fails on any error, exit code or delay. */
export async function runProbe(
  command: string,
  args: readonly string[],
  options: { timeoutMs: number; env?: NodeJS.ProcessEnv },
): Promise<string> {
  const { code, output, failure } = await runProgram(command, args, options);
  if (failure || code !== 0) throw failure ?? new Error(`${command} ended with code ${code}`);
  return output;
}

const askWindows = (run: ProbeRunner, script: string, facts: Record<string, string>) =>
  run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', script], {
    timeoutMs: PROBE_TIMEOUT_MS,
    env: { ...process.env, ...facts },
  });

export interface TrustInput {
  /** The program that the system refused. */
  program?: string | undefined;
  runtimeRoot?: string | undefined;
  readSmartAppControl: () => Promise<TrustFacts['smartAppControl']>;
  platform?: NodeJS.Platform;
  run?: ProbeRunner;
  readMountInfo?: () => Promise<string>;
}

/** Why the system may have refused a program. */
export async function collectTrustFacts({
  program,
  runtimeRoot,
  readSmartAppControl,
  platform = process.platform,
  run = runProbe,
  readMountInfo = () => readFile('/proc/self/mountinfo', 'utf8'),
}: TrustInput): Promise<TrustFacts> {
  if (platform === 'win32') {
    const [smartAppControl, facts] = await Promise.all([
      readSmartAppControl().catch(() => 'unknown' as const),
      askWindows(run, TRUST_PROBE, { OD_PROBE_PROGRAM: program ?? '', OD_PROBE_RUNTIME: runtimeRoot ?? '' }).then(
        parseWindowsTrust,
        () => ({}),
      ),
    ]);
    return { smartAppControl: smartAppControl ?? 'unknown', ...facts };
  }
  if (!program) return {};
  if (platform === 'darwin') {
    return run('xattr', ['-p', 'com.apple.quarantine', program], { timeoutMs: PROBE_TIMEOUT_MS }).then(
      () => ({ quarantined: true as const }),
      () => ({}),
    );
  }
  if (platform === 'linux') {
    const mounts = await readMountInfo().catch(() => '');
    return mountIsNoexec(mounts, program) ? { noexecMount: true } : {};
  }
  return {};
}

const filled = v.pipe(v.string(), v.nonEmpty());
/** PowerShell writes a list of one as the one. */
const names = v.fallback(
  v.pipe(
    v.unknown(),
    v.transform((value) => [value].flat()),
    soundList(filled),
    v.transform((list) => [...new Set(list)].slice(0, MAX_NAMES)),
  ),
  [],
);
const trust = v.object({ blocked: names, antivirus: names, signature: ifSound(filled) });

export function parseWindowsTrust(output: string): TrustFacts {
  const { blocked: blockedFiles, antivirus, signature } = readKept(trust, output);
  return {
    ...(blockedFiles.length > 0 && { blockedFiles }),
    ...(antivirus.length > 0 && { antivirus }),
    ...(signature && { signature }),
  };
}

/** Whether the mount that holds the path forbids running programs; undefined when no mount holds it. */
export function mountIsNoexec(mountinfo: string, path: string): boolean | undefined {
  let holder: { point: string; options: string[] } | undefined;
  for (const line of mountinfo.split('\n')) {
    const fields = line.split(' ');
    const point = fields[4]?.replaceAll('\\040', ' ');
    if (!point) continue;
    const holds = point === '/' || path === point || path.startsWith(`${point}/`);
    // A later mount on the same folder hides the earlier one.
    if (holds && point.length >= (holder?.point.length ?? 0)) holder = { point, options: fields[5]?.split(',') ?? [] };
  }
  return holder?.options.includes('noexec');
}

export interface FaultInput {
  pid: number | undefined;
  launchedAt: number;
  platform?: NodeJS.Platform;
  run?: ProbeRunner;
  retryDelayMs?: number;
}

/** Which module a process crashed in, as Windows recorded it. */
export async function collectFaultFacts({
  pid,
  launchedAt,
  platform = process.platform,
  run = runProbe,
  retryDelayMs = 3000,
}: FaultInput): Promise<FaultFacts> {
  if (platform !== 'win32' || !Number.isInteger(pid) || !Number.isFinite(launchedAt)) return {};
  const ask = () =>
    askWindows(run, FAULT_PROBE, {
      OD_PROBE_PID: String(pid),
      OD_PROBE_SINCE_MS: String(Math.trunc(launchedAt - FAULT_EVENT_SLACK_MS)),
    }).then(parseWindowsFault, () => ({}) as FaultFacts);
  const facts = await ask();
  if (facts.faultingModule) return facts;
  // The record of a crash can appear a moment after the exit.
  await sleep(retryDelayMs);
  return ask();
}

/** Only what has the form of a name, a version or an offset goes on into a report. */
const fault = v.object({
  module: v.pipe(
    v.string(),
    v.transform((path) => win32.basename(path)),
    v.regex(/^[\w.+-]{1,80}$/),
  ),
  version: ifSound(v.pipe(v.string(), v.regex(/^[\w.+-]{1,40}$/))),
  offset: ifSound(v.pipe(v.string(), v.regex(/^0x[\da-f]{1,16}$/i), v.toLowerCase())),
});

export function parseWindowsFault(output: string): FaultFacts {
  const found = readAs(fault, valueIn(output));
  if (!found) return {};
  const { module: faultingModule, version, offset } = found;
  return {
    faultingModule,
    ...(version && { faultingModuleVersion: version }),
    ...(offset && { faultOffset: offset }),
  };
}

/** A program's file name, also of a path from another system. */
export const programBasename = (program: string): string => (program.includes('\\') ? win32 : posix).basename(program);
