import { spawn } from 'node:child_process';

export interface Finished {
  /** Undefined: the program is missing or could not be run. */
  code: number | undefined;
  output: string;
}

/** Runs a program to its end. Arguments are a list: no shell ever reads them. */
export function run(program: string, args: readonly string[]): Promise<Finished> {
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: ['ignore', 'pipe', 'ignore'] });
    let output = '';
    child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text));
    child.once('error', () => resolve({ code: undefined, output }));
    child.once('close', (code) => resolve({ code: code ?? 1, output }));
  });
}
