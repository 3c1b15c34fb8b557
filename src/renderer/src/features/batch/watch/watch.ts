import { useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { WatchSelection } from '#shared/wire/desktop.ts';
import type { OndrelleBridge } from '#bridge/table.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { askBeforeLeaving } from '#page/lib/pages/leaving-question.ts';
import { createIngestTracker } from './ingest-tracker.ts';

/** The host doesn't tell of changes. */
export const WATCH_POLL_MS = 5000;

type Watch = OndrelleBridge['watch'];

export interface WatchWish {
  /** Codes of the languages that new films are dubbed into. */
  langs: readonly string[];
  voiceId: string;
  preserveBg: boolean;
  disabled?: boolean;
  /** A film was given to the queue. */
  onAdded: () => void;
}

interface WatchedFolder {
  /** None is watched without it. */
  path?: string;
  starting: boolean;
  paused: boolean;
  added: number;
  error: string;
}

const none: WatchedFolder = { starting: false, paused: false, added: 0, error: '' };

/** Not the page's own: a folder stays watched while the page waits out of sight for the speech backend. */
const folder = createStore<WatchedFolder>(() => none);
const change = (fields: Partial<WatchedFolder>) => folder.setState(fields);

/** As the page is set now. There is none while it is out of sight, and films wait. */
let wish: WatchWish | null = null;

const isIdle = ({ disabled, langs }: WatchWish) => folder.getState().paused || disabled === true || langs.length === 0;

/** The host may have ended it by itself. */
const release = (watch: Watch, { token }: WatchSelection) => void watch.stop(token).catch(() => {});

export const folderName = (path: string): string => path.split(/[\\/]/).findLast(Boolean) ?? path;

let unfollow = () => {};

/** Has the host hand over each film that lands in the folder from now on. */
function follow(watch: Watch, picked: WatchSelection, tracker: ReturnType<typeof createIngestTracker>): void {
  const { token } = picked;
  let active = true;
  let running = false;

  async function look() {
    for (const entry of tracker.next(await watch.scan(token))) {
      if (!active || !wish || isIdle(wish)) {
        tracker.unsee(entry);
        continue;
      }
      const { langs, voiceId, preserveBg } = wish;
      try {
        await watch.enqueue({ token, entry, langs: [...langs], voiceId, preserveBg });
        if (!active) continue;
        change({ added: folder.getState().added + 1, error: '' });
        wish?.onAdded();
      } catch (cause) {
        tracker.retry(entry);
        if (active) change({ error: describeError(cause) });
      }
    }
  }

  const timer = setInterval(() => {
    if (running || !wish || isIdle(wish)) return;
    running = true;
    look()
      .catch((cause: unknown) => {
        if (!active) return;
        stopWatching();
        change({ error: `${tr('batch.watch_failed')} ${describeError(cause)}` });
      })
      .finally(() => (running = false));
  }, WATCH_POLL_MS);
  const letGo = askBeforeLeaving(() => tr('batch.watch_leave', { folder: folderName(picked.path) }));
  unfollow = () => {
    active = false;
    letGo();
    clearInterval(timer);
    release(watch, picked);
  };
}

let visit = 0;

export async function startWatching(watch: Watch): Promise<void> {
  if (folder.getState().starting) return;
  const own = visit;
  change({ starting: true, error: '' });
  let picked: WatchSelection | null = null;
  let error = '';
  try {
    picked = await watch.pick();
    if (picked) {
      const tracker = createIngestTracker();
      tracker.prime(await watch.scan(picked.token));
      if (own !== visit) return release(watch, picked);
      follow(watch, picked, tracker);
      change({ path: picked.path, added: 0, paused: false });
    }
  } catch (cause) {
    if (picked) release(watch, picked);
    error = `${tr('batch.watch_start_failed')} ${describeError(cause)}`;
  }
  if (own === visit) change({ starting: false, error });
}

export function stopWatching(): void {
  unfollow();
  unfollow = () => {};
  folder.setState(({ path: _path, ...rest }) => rest, true);
}

/** The page is left: whatever was begun there ends. */
export function leaveWatch(): void {
  visit++;
  stopWatching();
  folder.setState(none, true);
}

export const togglePause = (): void => change({ paused: !folder.getState().paused });
export const dismissWatchError = (): void => change({ error: '' });

export const useIsWatching = (): boolean => useStore(folder, ({ path }) => path !== undefined);

/** The watched folder, whose films are dubbed as is wished while this shows. */
export function useWatchedFolder(current: WatchWish): WatchedFolder & { idle: boolean } {
  const watched = useStore(folder);
  useLayoutEffect(() => {
    wish = current;
    return () => void (wish = null);
  });
  return { ...watched, idle: isIdle(current) };
}
