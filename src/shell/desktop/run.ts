import { spawn } from 'node:child_process';

export interface Finished {
  /** Undefined: the program is missing or could not be run. */
  code: number | undefined;
  output: string;
  errors: string;
}

/** Runs a program to its end. Arguments are a list: no shell ever reads them. */
export function run(program: string, args: readonly string[]): Promise<Finished> {
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: ['ignore', 'pipe', 'pipe'] });
    let output = '';
    let errors = '';
    child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text));
    child.stderr.setEncoding('utf8').on('data', (text: string) => (errors += text));
    child.once('error', (error) => resolve({ code: undefined, output, errors: error.message }));
    child.once('close', (code) => resolve({ code: code ?? 1, output, errors }));
  });
}
