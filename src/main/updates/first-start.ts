import { atMost } from '#node/at-most.ts';
import type { Host } from '#main/life/host.ts';
import { isLiveWindow } from '#main/life/live-windows.ts';

const LOOK_EVERY_MS = 500;
const ANSWER_MS = 4_000;
/** Without a window, what lives that long has started. */
const BACKGROUND_START_MS = 10_000;
/** The speech backend may take minutes, and by then the page has shown that it works. */
const BACKEND_START_MS = 30_000;
/** Whoever closes a window that has shown nothing for so long was waiting for it. */
const PATIENCE_MS = 10_000;

/** What can be worked with says so itself: "now", or "soon" while the backend starts. A page of errors takes it back. */
const USABLE = `document.querySelector('[data-slot="error-recovery"]') ? undefined
  : document.querySelector('[data-usable]')?.dataset.usable`;

export interface FirstStart {
  /** Before the end of the application. */
  close(): void;
}

/** Waits until somebody can work with this version. */
export function watchFirstStart(host: Host, hasComeUp: () => void): FirstStart {
  // Unlike the time of day it stands still while the computer sleeps.
  const started = performance.now();
  const lasted = () => performance.now() - started;
  let timer: NodeJS.Timeout | undefined;
  let usable: unknown;

  async function readPage(): Promise<unknown> {
    const window = host.mainWindow;
    if (!isLiveWindow(window)) return host.headlessOwner && lasted() > BACKGROUND_START_MS ? 'now' : undefined;
    const answer = window.page.evaluate(USABLE).catch(() => undefined);
    return await atMost(ANSWER_MS, answer);
  }
  async function look() {
    const before = usable;
    usable = await readPage();
    if (!timer) return;
    // A part that fails does so right after it has come.
    if (usable && before && (usable === 'now' || lasted() > BACKEND_START_MS)) {
      timer = undefined;
      host.trial?.pass();
      host.trial = undefined;
      hasComeUp();
    } else schedule();
  }
  const schedule = () => void (timer = setTimeout(() => host.observe(look(), 'First start'), LOOK_EVERY_MS).unref());
  schedule();

  return {
    close() {
      if (!timer) return;
      clearTimeout(timer);
      timer = undefined;
      if (usable || lasted() < PATIENCE_MS) host.trial?.postpone();
    },
  };
}
