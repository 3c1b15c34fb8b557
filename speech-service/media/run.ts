import { parse } from 'node:path';
import { run, type Finished, type Launch } from '#node/programs/run.ts';
import type { MediaTool } from '#shared/wire/machine.ts';
import { plainWords } from '../texts.ts';
import { requireTool } from './tools.ts';

export interface Run extends Pick<Launch, 'cwd' | 'input' | 'onOutput' | 'onBytes'> {
  /** Ends the program at once. */
  signal: AbortSignal;
  /** So long it may take; `Infinity` for what runs until it is ended. */
  seconds?: number;
  /** On top of the service's own. */
  env?: Record<string, string>;
}

const USUAL_SECONDS = 600;
const KEPT_COMPLAINT = 4000;

export class ToolFailure extends Error {}

/** ffmpeg says so and ends as if all were well when the disk is full only for the last piece of a file. */
const CUT_OFF = /Error (writing trailer|closing file)/;

const complaintOf = ({ errors }: Finished) => errors.slice(-KEPT_COMPLAINT).trim();

/** Runs a media program to its end. What it complains of becomes the message of the failure. */
export async function runTool(tool: MediaTool, args: readonly string[], options: Run): Promise<Finished> {
  const finished = await runProgram(requireTool(tool), args, options);
  if (CUT_OFF.test(complaintOf(finished))) throw new ToolFailure(complaintOf(finished));
  return finished;
}

/** The same for any program. */
export async function runProgram(
  path: string,
  args: readonly string[],
  { signal, seconds = USUAL_SECONDS, env, ...launch }: Run,
): Promise<Finished> {
  const { name } = parse(path);
  signal.throwIfAborted();
  const finished = await run(path, args, {
    ...launch,
    signal,
    env: { ...process.env, ...env },
    ...(seconds !== Infinity && { timeoutMs: seconds * 1000, timedOut: `${name} took longer than ${seconds} s` }),
  });
  signal.throwIfAborted();
  const { failure, code } = finished;
  if (failure) throw new ToolFailure(plainWords(failure));
  if (code !== 0) throw new ToolFailure(complaintOf(finished) || `${name} ended with code ${code}`);
  return finished;
}
