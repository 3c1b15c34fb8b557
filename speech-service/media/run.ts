import { spawn } from 'node:child_process';
import { parse } from 'node:path';
import type { MediaTool } from '#shared/wire/machine.ts';
import { requireTool } from './tools.ts';

export interface Run {
  /** Ends the program at once. */
  signal: AbortSignal;
  /** So long it may take; `Infinity` for what runs until it is ended. */
  seconds?: number;
  hear?: (output: string) => void;
  /** Where files lie that are named without their folder. */
  cwd?: string;
  /** Its remarks, which come apart from its output. */
  note?: (remarks: string) => void;
  /** On top of the service's own. */
  env?: Record<string, string>;
}

const USUAL_SECONDS = 600;
const KEPT_OUTPUT = 4000;

/** Ends the program also when this service is killed: then nobody holds the other end of its standard input. */
const GUARD = `exec 3<&0; "$0" "$@" </dev/null & work=$!
{ read -r _ <&3; kill -9 $work; } 2>/dev/null & guard=$!
wait $work; code=$?; kill $guard 2>/dev/null; exit $code`;

export class ToolFailure extends Error {}

/** ffmpeg says so and ends as if all were well when the disk is full only for the last piece of a file. */
const CUT_OFF = /Error (writing trailer|closing file)/;

/** Runs a media program to its end. What it complains of becomes the message of the failure. */
export async function runTool(tool: MediaTool, args: readonly string[], run: Run): Promise<void> {
  const complaint = await runProgram(requireTool(tool), args, run);
  if (CUT_OFF.test(complaint)) throw new ToolFailure(complaint);
}

/** Gives what the program complained of though it has ended well. */
export async function runProgram(
  path: string,
  args: readonly string[],
  { signal, seconds = USUAL_SECONDS, hear, note, env, cwd }: Run,
): Promise<string> {
  const name = parse(path).name;
  signal.throwIfAborted();
  const guarded = process.platform !== 'win32';
  const program = guarded
    ? spawn('/bin/sh', ['-c', GUARD, path, ...args], { detached: true, cwd, env: { ...process.env, ...env } })
    : spawn(path, args, { windowsHide: true, cwd, env: { ...process.env, ...env } });
  const kill = () => {
    // The guard has its program in one group with itself.
    if (!guarded) program.kill('SIGKILL');
    else if (program.pid !== undefined && program.exitCode === null) process.kill(-program.pid, 'SIGKILL');
  };
  let complaint = '';
  let late = false;
  program.stdin.on('error', () => {});
  program.stdout.setEncoding('utf8').on('data', (text: string) => hear?.(text));
  program.stderr.setEncoding('utf8').on('data', (text: string) => {
    complaint = (complaint + text).slice(-KEPT_OUTPUT);
    note?.(text);
  });
  const giveUp = () => {
    late = true;
    kill();
  };
  const limit = seconds === Infinity ? undefined : setTimeout(giveUp, seconds * 1000);
  signal.addEventListener('abort', kill, { once: true });
  try {
    const code = await new Promise<number | null>((resolve, reject) => {
      program.on('error', reject).on('close', resolve);
    });
    signal.throwIfAborted();
    if (late) throw new ToolFailure(`${name} took longer than ${seconds} s`);
    if (code !== 0) throw new ToolFailure(complaint.trim() || `${name} ended with code ${code}`);
    return complaint.trim();
  } finally {
    clearTimeout(limit);
    signal.removeEventListener('abort', kill);
  }
}
