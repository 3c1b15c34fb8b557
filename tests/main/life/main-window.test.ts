import { expect, test, vi } from 'vitest';
import type { Host } from '#main/life/host.ts';
import { showWindow } from '#main/life/main-window.ts';
import type { ShellWindow, WindowOptions } from '#shell/port.ts';

/** Every other member takes a listener that is never called. */
const silent = <Members extends object>(members: Members) =>
  new Proxy(members, { get: (own, name) => Reflect.get(own, name) ?? (() => () => {}) });

interface Opened {
  address: string;
  minimized: boolean | undefined;
  closed: ((failure: Error, wasOpen: boolean) => void)[];
}

test.each([true, false])(
  'after its browser has broken down a window comes back where it was; one that can’t stay is told of before the end; in front: %s',
  async (inFront) => {
    const windows: Opened[] = [];
    const createWindow = ({ minimized }: WindowOptions) => {
      const opened: Opened = { address: '', minimized, closed: [] };
      windows.push(opened);
      const destroyed = () => false;
      const load = async (url: string) => void (opened.address = url);
      return silent({
        destroyed,
        inFront: () => inFront,
        page: silent({ destroyed, load, url: () => opened.address }),
        onClosed(listener: Opened['closed'][number]) {
          opened.closed.push(listener);
          return () => {};
        },
      }) as unknown as ShellWindow;
    };
    const quit = vi.fn();
    const ask = vi.fn(async (_window: null, _notice: { detail: string }) => 0);
    const host = {
      shell: {
        app: { locale: () => 'en', path: () => '/data', quit },
        createWindow,
        dialogs: { ask },
        scheme: { toPage: String },
      },
      build: { facts: { packaged: true } },
      started: Promise.resolve(),
      mainWindow: null,
      quitPreparation: null,
      observe: (task: Promise<unknown>) => void task.catch(() => {}),
    } as unknown as Host;
    const breakDown = ({ closed }: Opened) => closed.forEach((tell) => tell(new Error('Out of memory'), true));

    showWindow(host);
    windows[0]!.address += '#/audiobook';
    breakDown(windows[0]!);
    expect(windows.map(({ address }) => address)).toEqual(Array(2).fill('app://ondrelle/index.html#/audiobook'));
    // Another program that somebody writes in keeps the keyboard.
    expect(windows.map(({ minimized }) => minimized)).toEqual([false, !inFront]);
    expect(ask).not.toHaveBeenCalled();

    breakDown(windows[1]!);
    await expect.poll(() => quit.mock.calls.length).toBe(1);
    expect(windows).toHaveLength(2);
    expect(ask.mock.lastCall![1].detail).toContain('Out of memory');
  },
);
