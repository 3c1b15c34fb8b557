import { execFile, spawn, type ChildProcess } from 'node:child_process';
import type { Readable } from 'node:stream';
import { promisify } from 'node:util';
import { onTestFinished } from 'vitest';
import { until } from './app.ts';

const run = promisify(execFile);

/** A screen with a window manager, for as long as the test runs. Gives the value for `DISPLAY`. */
export async function startDisplay(): Promise<string> {
  const started: ChildProcess[] = [];
  onTestFinished(() => {
    for (const child of started) child.kill('SIGKILL');
  });
  // Else it begins anew when its last client leaves, as the first look for the window manager may, and takes that with it.
  const args = ['-displayfd', '3', '-noreset', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'];
  const screen = spawn('Xvfb', args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
  started.push(screen);
  const number = await new Promise<string>((resolve, reject) => {
    screen.once('error', reject);
    screen.once('exit', () => reject(new Error('Xvfb ended by itself')));
    let text = '';
    (screen.stdio[3] as Readable).on('data', (part: Buffer) => {
      text += part.toString();
      if (text.endsWith('\n')) resolve(text.trim());
    });
  });
  const display = `:${number}`;
  const env = { ...process.env, DISPLAY: display };
  started.push(spawn('openbox', [], { stdio: 'ignore', env }));
  // A window that opens before it is there never gets the keyboard.
  const managed = () => run('xdotool', ['get_num_desktops'], { env }).then(Boolean, () => false);
  await until('the window manager', managed);
  return display;
}
