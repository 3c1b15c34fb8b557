/*
 * Shares one connection to the X server among all callers, and looks through the window manager's
 * list again and again until a window fits or the time is up.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { Display } from '#x11/display.ts';

const FOUND_MS = 10_000;
const LOOK_MS = 10;

/**
 * Holds the promise, so callers that come while it is still connecting share it. Cleared on
 * failure or close, after which the next caller connects anew.
 */
let connection: Promise<Display> | undefined;

/** Undefined where no X server draws the windows. */
export function openDisplay(): Promise<Display | undefined> {
  connection ??= Display.connect().then((display) => {
    void display.closed.then(() => (connection = undefined));
    return display;
  });
  return connection.catch(() => {
    connection = undefined;
    return undefined;
  });
}

/** Waits until the window manager has such a window. */
export async function findWindow(
  display: Display,
  fits: (window: number) => Promise<boolean>,
): Promise<number | undefined> {
  for (const deadline = Date.now() + FOUND_MS; Date.now() < deadline; await sleep(LOOK_MS)) {
    for (const window of await display.numbers(display.root, '_NET_CLIENT_LIST')) {
      if (await fits(window)) return window;
    }
  }
  return undefined;
}
