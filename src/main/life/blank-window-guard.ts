import { atMost } from '#node/at-most.ts';
import { isTrustedRenderer } from '#main/bridge/sender-checks.ts';
import type { Off, ShellWindow } from '#shell/port.ts';
import { isLiveWindow } from './live-windows.ts';
import { BLANK_CACHE_REPAIR_URL } from './recovery-page.ts';

const FIRST_CHECK_MS = 12_000;
/** When a new page is looked at ahead of the first check, only to see it working before it may become busy. */
const GLANCES_MS = [500, 2_000, 5_000];
const RETRY_BASE_MS = 6_000;
const HEARTBEAT_MS = 30_000;
export const PROBE_TIMEOUT_MS = 4_000;
const MAX_RELOADS = 3;

type Look = 'rendered' | 'empty' | 'silent';

/** Whether the page shows anything. "silent" is a page too busy to answer. */
async function hasRenderedRoot(window: ShellWindow): Promise<Look> {
  if (!isLiveWindow(window)) return 'rendered';
  const answer = window.page.evaluate('!!document.getElementById("root")?.childElementCount').then(
    (rendered): Look => (rendered === true ? 'rendered' : 'empty'),
    (): Look => 'silent',
  );
  return (await atMost(PROBE_TIMEOUT_MS, answer)) ?? 'silent';
}

export interface GuardOptions {
  /** The page that belongs into the window. */
  address: string;
  /** Shown when reloading did not help. */
  recoveryPage: string;
  /** It comes up now. */
  onRecovery: () => void;
  /** What the recovery page's button asks for. */
  repair: () => Promise<void>;
}

/**
 * Watches for a page that has loaded and still shows nothing: a damaged cache, a script that could not be read.
 * It is loaded again a few times, then the built-in recovery page takes its place.
 */
export function installBlankWindowGuard(
  window: ShellWindow,
  { address, recoveryPage, onRecovery, repair }: GuardOptions,
): Off {
  let timer: NodeJS.Timeout | undefined;
  let reloads = 0;
  let stopped = false;
  let recovering = false;
  let repairing = false;
  /** Moves on with every navigation, so that an answer about the page before it is not believed. */
  let generation = 0;
  /** A page that was seen working is never taken for an empty one only because it is busy. */
  let seenRendered = false;
  /** Its process has ended, and nothing would answer. */
  let gone = false;

  const schedule = (delay: number) => {
    if (stopped || !isLiveWindow(window)) return;
    clearTimeout(timer);
    timer = setTimeout(() => void look(), delay);
    timer.unref();
  };

  async function glance() {
    const seen = generation;
    for (const delay of GLANCES_MS) {
      await new Promise((resolve) => void setTimeout(resolve, delay).unref());
      if (stopped || generation !== seen || seenRendered) return;
      const found = await hasRenderedRoot(window);
      if (found === 'rendered' && generation === seen) seenRendered = true;
    }
  }

  async function look() {
    timer = undefined;
    if (stopped || recovering || !isLiveWindow(window)) return;
    const asked = generation;
    const found = gone ? 'empty' : await hasRenderedRoot(window);
    if (stopped || !isLiveWindow(window)) return;
    if (generation !== asked) {
      if (!timer && !recovering) schedule(RETRY_BASE_MS);
      return;
    }
    if (found === 'rendered' || (found === 'silent' && seenRendered)) {
      seenRendered = true;
      reloads = 0;
      schedule(HEARTBEAT_MS);
      return;
    }
    reloads += 1;
    if (reloads <= MAX_RELOADS) {
      console.warn(`[window] empty renderer; reload ${reloads}/${MAX_RELOADS}`);
      // Where somebody was, unless just that breaks the page down.
      if (gone && reloads === 1) window.page.reload();
      else window.page.load(address).catch(() => {});
      schedule(reloads * RETRY_BASE_MS);
    } else {
      recovering = true;
      console.error('[window] renderer remained empty; showing built-in recovery');
      onRecovery();
      window.page.load(recoveryPage).catch(() => {});
    }
  }

  const offs = [
    window.page.onNavigationStart(({ mainFrame, sameDocument }) => {
      if (mainFrame && !sameDocument) generation += 1;
    }),
    window.page.onNavigated(({ url }) => {
      generation += 1;
      seenRendered = gone = false;
      if (!isTrustedRenderer(url)) return;
      if (recovering) {
        recovering = false;
        reloads = 0;
      }
      void glance();
      schedule(reloads > 0 ? reloads * RETRY_BASE_MS : FIRST_CHECK_MS);
    }),
    window.page.onGone(() => {
      gone = true;
      schedule(0);
    }),
    window.page.onWillNavigate((event) => {
      if (event.url !== BLANK_CACHE_REPAIR_URL) return;
      event.preventDefault();
      if (!recovering || repairing) return;
      repairing = true;
      repair().catch((error: unknown) => {
        repairing = false;
        console.error('[window] renderer cache repair failed', error);
      });
    }),
    window.onClosed(() => stop()),
  ];

  function stop() {
    if (stopped) return;
    stopped = true;
    clearTimeout(timer);
    for (const off of offs) off();
  }

  schedule(FIRST_CHECK_MS);
  return stop;
}
