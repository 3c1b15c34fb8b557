import { execFile, spawn, type ChildProcess } from 'node:child_process';
import { promisify } from 'node:util';
import { onTestFinished } from 'vitest';
import { until } from './app.ts';

const run = promisify(execFile);

/** Another program's window with a text field, and what a person does at this desktop. */
export interface OtherProgram {
  press(...keys: string[]): Promise<unknown>;
  letGo(...keys: string[]): Promise<unknown>;
  /** Too busy to see what is done to it, until it goes on. */
  halt(): void;
  goOn(): void;
  /** With the left button held. */
  drag(from: readonly [x: number, y: number], to: readonly [x: number, y: number]): Promise<unknown>;
  /** Title of the window that has the keyboard. */
  focused(): Promise<string>;
  clipboard(): Promise<string>;
  /** From a program of its own, which offers it from then on. */
  copy(text: string): Promise<ChildProcess>;
  /** What stands in the field. Uses the clipboard, as a person would. */
  written(): Promise<string>;
}

export async function openOtherProgram(display: string): Promise<OtherProgram> {
  const env = { ...process.env, DISPLAY: display };
  const xdotool = async (...args: string[]) => (await run('xdotool', args, { env })).stdout.trim();
  const started = (program: string, ...args: string[]) => {
    const child = spawn(program, args, { env, stdio: ['pipe', 'ignore', 'ignore'] });
    onTestFinished(() => void child.kill('SIGKILL'));
    return child;
  };
  const letter = started('zenity', '--text-info', '--editable', '--title=Letter', '--width=600', '--height=300');
  letter.stdin.end();
  const focused = () => xdotool('getactivewindow', 'getwindowname').catch(() => '');
  await until('the other program', async () => (await focused()) === 'Letter');
  const clipboard = async () => (await run('xclip', ['-selection', 'clipboard', '-out'], { env })).stdout;
  const copy = async (text: string) => {
    const owner = started('xclip', '-selection', 'clipboard', '-quiet');
    owner.stdin.end(text);
    await until('the clipboard', async () => (await clipboard().catch(() => '')) === text);
    return owner;
  };
  return {
    press: (...keys) => xdotool(...keys.flatMap((key) => ['keydown', key])),
    letGo: (...keys) => xdotool(...keys.toReversed().flatMap((key) => ['keyup', key])),
    halt: () => void letter.kill('SIGSTOP'),
    goOn: () => void letter.kill('SIGCONT'),
    async drag(from, to) {
      await xdotool('mousemove', ...from.map(String), 'mousedown', '1', 'sleep', '0.3');
      await xdotool('mousemove', ...to.map(String), 'sleep', '0.3', 'mouseup', '1');
    },
    focused,
    clipboard,
    copy,
    async written() {
      const before = 'Nothing was copied from the field.';
      await copy(before);
      await xdotool('key', 'ctrl+a', 'key', 'ctrl+c');
      return await until('what stands in the field', async () => {
        const text = await clipboard().catch(() => before);
        return text === before ? '' : text;
      });
    },
  };
}
