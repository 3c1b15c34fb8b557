import { spawn } from 'node:child_process';

export interface Finished {
  /** Undefined: the program is missing or could not be run. */
  code: number | undefined;
  output: string;
  errors: string;
}

/** Runs a program to its end, with `input` for it to read. Arguments are a list: no shell ever reads them. */
export function run(program: string, args: readonly string[], input = ''): Promise<Finished> {
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: 'pipe' });
    let output = '';
    let errors = '';
    child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text));
    child.stderr.setEncoding('utf8').on('data', (text: string) => (errors += text));
    // It may end without reading.
    child.stdin.on('error', () => {}).end(input);
    child.once('error', () => resolve({ code: undefined, output, errors }));
    child.once('close', (code) => resolve({ code: code ?? 1, output, errors }));
  });
}
