import { setTimeout as sleep } from 'node:timers/promises';
import type { Display } from '#x11/display.ts';
import type { Place, Rect } from '../port.ts';
import { findWindow, openDisplay } from './find-window.ts';

const LOOK_MS = 10;
const NOTIFY_MANAGER = 0x180000;
/** The person has chosen place and size, and the size is fixed. */
const PLACED = 1 | 2 | 16 | 32;

interface Pointer {
  rootX: number;
  rootY: number;
  keyMask: number;
}
const HELD_BUTTON = 0x100;

/**
 * A window without a frame, above all others and in no task list, that never takes the keyboard by itself. The browser
 * has no such windows, so the window manager is told what this one is before each time it appears.
 */
export class FloatingWindow {
  readonly #display: Display;
  readonly #window: number;

  private constructor(display: Display, window: number) {
    this.#display = display;
    this.#window = window;
  }

  /** Takes the browser's window of this title out of sight. */
  static async take(title: string): Promise<FloatingWindow | undefined> {
    const display = await openDisplay();
    if (!display) return undefined;
    const isTitled = async (window: number) =>
      (await display.property(window, '_NET_WM_NAME'))?.data.toString().includes(title) ?? false;
    const window = await findWindow(display, isTitled);
    if (!window) return undefined;
    const floating = new FloatingWindow(display, window);
    await floating.hide();
    return floating;
  }

  async hide(): Promise<void> {
    await this.#display.ask('UnmapWindow', this.#window);
    // Without this the manager takes the next appearance for a restored window, which gets the keyboard.
    const event = { name: 'UnmapNotify', event: this.#display.root, wid: this.#window };
    await this.#display.ask('SendEvent', this.#display.root, 0, NOTIFY_MANAGER, event);
  }

  /** Sizes count in the page's pixels, of which the screen may have more. */
  async show(place: Place, size: { width: number; height: number }, scale: number): Promise<void> {
    const [width, height] = [size.width, size.height].map((length) => Math.round(length * scale)) as [number, number];
    const area = scaled(await this.#workArea(), 1 / scale);
    const corner = place(area);
    const [x, y] = [corner.x, corner.y].map((at) => Math.round(at * scale)) as [number, number];
    await this.#describe({ x, y, width, height });
    await this.#display.ask('ConfigureWindow', this.#window, { x, y, width, height });
    await this.#display.ask('MapWindow', this.#window);
  }

  /** Follows the pointer while its button is held. */
  async drag(): Promise<void> {
    const display = this.#display;
    const look = () => display.ask<Pointer>('QueryPointer', display.root);
    const [from, { destX, destY }] = await Promise.all([
      look(),
      display.ask<{ destX: number; destY: number }>('TranslateCoordinates', this.#window, display.root, 0, 0),
    ]);
    for (let at = from; at.keyMask & HELD_BUTTON; at = await look()) {
      const place = { x: destX + at.rootX - from.rootX, y: destY + at.rootY - from.rootY };
      await display.ask('ConfigureWindow', this.#window, place);
      await sleep(LOOK_MS);
    }
  }

  /** The manager forgets all of it when the window goes out of sight. */
  async #describe({ x, y, width, height }: Rect): Promise<void> {
    const display = this.#display;
    const states = ['_NET_WM_STATE_ABOVE', '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'];
    const [utility, ...state] = await display.atoms(['_NET_WM_WINDOW_TYPE_UTILITY', ...states]);
    const place = [PLACED, x, y, width, height, width, height, width, height, 0, 0, 0, 0, 0, 0, 0, 0, 0];
    const set = (name: string, type: string, values: number[]) => display.setProperty(this.#window, name, type, values);
    await Promise.all([
      set('_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [2, 0, 0, 0, 0]),
      set('_NET_WM_STATE', 'ATOM', state),
      set('_NET_WM_WINDOW_TYPE', 'ATOM', [utility!]),
      set('_NET_WM_USER_TIME', 'CARDINAL', [0]),
      set('WM_NORMAL_HINTS', 'WM_SIZE_HINTS', place),
    ]);
  }

  /** Of the screen where the pointer is, without panels. */
  async #workArea(): Promise<Rect> {
    const display = this.#display;
    const { rootX, rootY } = await display.ask<Pointer>('QueryPointer', display.root);
    const [[x = 0, y = 0, width = 0, height = 0], screens] = await Promise.all([
      display.numbers(display.root, '_NET_WORKAREA'),
      display.screens(),
    ]);
    const holds = (screen: Rect) =>
      rootX >= screen.x && rootX < screen.x + screen.width && rootY >= screen.y && rootY < screen.y + screen.height;
    const screen = screens.find(holds) ?? screens[0]!;
    return width && height ? common(screen, { x, y, width, height }) : screen;
  }
}

function common(one: Rect, other: Rect): Rect {
  const x = Math.max(one.x, other.x);
  const y = Math.max(one.y, other.y);
  return {
    x,
    y,
    width: Math.min(one.x + one.width, other.x + other.width) - x,
    height: Math.min(one.y + one.height, other.y + other.height) - y,
  };
}

const scaled = ({ x, y, width, height }: Rect, by: number): Rect => ({
  x: x * by,
  y: y * by,
  width: width * by,
  height: height * by,
});
