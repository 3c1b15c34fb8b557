import { spawn, type ChildProcessWithoutNullStreams } from 'node:child_process';

export interface Finished {
  /** Undefined: the program is missing, could not be run, or took too long. */
  code: number | undefined;
  output: string;
  errors: string;
}

/**
 * Runs a program to its end, with `input` for it to read. Arguments are a list: no shell ever reads them. Without
 * `limitMs` it may take as long as it wants.
 */
export function run(program: string, args: readonly string[], input = '', limitMs?: number): Promise<Finished> {
  const child = spawn(program, args, { stdio: 'pipe', timeout: limitMs });
  const finished = finish(child);
  child.stdin.end(input);
  return finished;
}

/** What a program has said once it has ended. */
export function finish(child: ChildProcessWithoutNullStreams): Promise<Finished> {
  return new Promise((resolve) => {
    let output = '';
    let errors = '';
    child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text));
    child.stderr.setEncoding('utf8').on('data', (text: string) => (errors += text));
    // It may end without reading.
    child.stdin.on('error', () => {});
    child.once('error', () => resolve({ code: undefined, output, errors }));
    child.once('close', (code) => resolve({ code: child.killed ? undefined : (code ?? 1), output, errors }));
  });
}
