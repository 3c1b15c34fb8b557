import { spawn } from 'node:child_process';

/** Waits for the end of its standard input, which the system closes when the application has ended. */
const WAITER = `
const [program, ...args] = process.argv.slice(1);
process.stdin.resume().on('close', () =>
  require('node:child_process').spawn(program, args, { detached: true, stdio: ['ignore', 'inherit', 'inherit'] }).unref());
`;

/** Starts a program once this process has ended, however it ends. */
export function startAfterEnd(program: string, args: readonly string[]): void {
  const waiter = spawn(process.execPath, ['-e', WAITER, '--', program, ...args], {
    detached: true,
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  waiter.on('error', () => {});
  waiter.unref();
  (waiter.stdin as unknown as { unref(): void }).unref();
}
