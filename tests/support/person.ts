import { execFile, spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { promisify } from 'node:util';
import { onTestFinished } from 'vitest';
import { until } from './app.ts';

/** Somebody with a keyboard in front of a display of their own. */
export interface Person {
  display: string;
  /** Waits for a window of this program, and gives it the keyboard. */
  turnTo(program: string): Promise<void>;
  /** Tries to do the same, and gives the title of the window that has the keyboard then. */
  reachFor(program: string): Promise<string>;
  type(text: string): Promise<unknown>;
  press(...keys: string[]): Promise<unknown>;
}

/** Opens a display with a window manager, until the test has ended. */
export async function seatPerson(): Promise<Person> {
  const started: ChildProcess[] = [];
  onTestFinished(() => started.forEach((child) => child.kill()));

  const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1280x900x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  started.push(server);
  const [number] = (await once(server.stdout, 'data')) as [Buffer];
  const display = `:${number.toString().trim()}`;
  const env = { ...process.env, DISPLAY: display };
  started.push(spawn('openbox', { env, stdio: 'ignore' }));

  const hands = async (...args: string[]) => (await promisify(execFile)('xdotool', args, { env })).stdout;
  async function windowOf(program: string): Promise<string> {
    const found = () => hands('search', '--onlyvisible', '--class', program).catch(() => '');
    const windows = await until(`a window of ${program}`, found);
    return windows.trim().split('\n').at(-1)!;
  }
  return {
    display,
    async turnTo(program) {
      await hands('windowactivate', '--sync', await windowOf(program));
    },
    async reachFor(program) {
      await hands('windowactivate', await windowOf(program), 'sleep', '0.3');
      return (await hands('getactivewindow', 'getwindowname')).trim();
    },
    type: (text) => hands('type', '--delay', '20', text),
    press: (...keys) => hands('key', '--delay', '100', ...keys),
  };
}
